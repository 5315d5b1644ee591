/** The terminal number under which the server makes records itself. No device gets it. */
export const SERVER_TERMINAL = 100;
