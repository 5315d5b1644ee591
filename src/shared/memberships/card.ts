const LONG_NAME = 23;

/** The size in pixels of the business's name, on a member's card and on its preview. */
export const cardNameSize = (name: string) => (name.length > LONG_NAME ? 14 : 18);
