/** For a condition that becomes part of another. DynamoDB refuses a second pair around the same expression. */
export function inParentheses(expression: string): string {
  let depth = 0;
  const end = Array.from(expression).findIndex(sign => {
    depth += Number(sign === '(') - Number(sign === ')');
    return depth === 0;
  });
  return end === expression.length - 1 ? expression : `(${expression})`;
}
