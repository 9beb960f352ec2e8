import type { DesignerModel, DesignerQuery } from '../model';

/** Selects nothing yet, in the key of the table. */
export function newDesignerQuery({ indexes }: DesignerModel): DesignerQuery {
  return {
    currentIndex: indexes[0]?.name ?? 'primary',
    pkValue: '',
    skOperator: '=',
    skValue: '',
    filterExpressions: [],
  };
}
