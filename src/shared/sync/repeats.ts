/**
 * The type of the refusal for a save whose first try went through, but whose form was changed before it was sent again:
 * its user has to learn what is stored before anything is entered twice.
 */
export const ALREADY_SAVED = "request.already_saved";
