/*
 * Makes the base classes and relation mappings that the models are built from, so a model states
 * only its table, key and joins.
 */
import { Model, type RelationMapping, type RelationThrough, type RelationType } from "objection";

/**
 * Keeps Objection's static methods but replaces the constructor's type, so that instances are
 * known to have the columns of `Row`.
 */
type TableModel<Row> = Omit<typeof Model, "prototype"> & (new () => Model & Row);

/** The base of a model class: its instances have the columns of `Row`. */
export function tableModel<Row>(tableName: string, idColumn: string | string[] = "id"): TableModel<Row> {
  // A new class on each call, so models never share a table name or key.
  return class extends Model {
    static override tableName = tableName;
    static override idColumn = idColumn;
  } as unknown as TableModel<Row>;
}

/**
 * `through` is needed only for many-to-many relations, which join by way of a third table.
 */
function relationOfKind(relation: RelationType) {
  return (
    target: new () => Model,
    from: string,
    to: string,
    through?: RelationThrough<Model>,
  ): RelationMapping<Model> => ({
    relation,
    modelClass: target as typeof Model,
    join: through ? { from, through, to } : { from, to },
  });
}

export const hasMany = relationOfKind(Model.HasManyRelation);
export const hasOne = relationOfKind(Model.HasOneRelation);
export const belongsToOne = relationOfKind(Model.BelongsToOneRelation);
export const manyToMany = relationOfKind(Model.ManyToManyRelation);
