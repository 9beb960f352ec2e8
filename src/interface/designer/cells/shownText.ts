import {
  attributeTypeInfo,
  cellText,
  type DesignerAttributeValue,
  type DesignerRow,
  renderKeyTemplate,
  summarizeCellValue,
} from '../model';

/** What a cell shows while nobody edits it. */
export function shownText(cell: DesignerAttributeValue | undefined, row: DesignerRow): string {
  if (cell?.template) {
    const { isCorrect, renderedValue } = renderKeyTemplate(cell.template, row);
    return isCorrect ? renderedValue : '!ERR';
  }
  const { editor, type } = attributeTypeInfo(cell?.type);
  const isSummed = editor === 'json' || editor === 'null' || (type === 'binary' && cellText(cell) !== '');
  return isSummed ? summarizeCellValue(cell) : cellText(cell);
}

/** What the field of a cell holds while the user edits it. */
export function editedText(cell: DesignerAttributeValue | undefined): string {
  return cell?.template || cellText(cell);
}
