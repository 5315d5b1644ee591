import Joi from "joi";

/** The value of a select: an id, or nothing chosen. */
export type Choice = number | string | null;

export const idSchema = Joi.number().integer().required();

/** An argument that names a record, whatever else it holds. */
export const namingAnId = Joi.object({ id: idSchema }).unknown().required();

export const choiceSchema = Joi.number().integer().allow("", null).required();

const bound = Joi.string().allow("", null);

/** A report's period with its own filters. The screens add flags of their own, which are ignored. */
export function reportSchema(filters: Joi.PartialSchemaMap = {}): Joi.Schema {
  return Joi.object({ startDate: bound, endDate: bound, ...filters })
    .unknown()
    .required();
}
