/**
 * Checks the text of a resource policy and rewrites it as compact or indented JSON. Both rewriters
 * go through one helper that yields undefined for text that does not parse, and then fall back on
 * the text itself.
 */
const MAX_POLICY_BYTES = 20_480;

/** The first problem of a policy document, if there is one. */
export function validateResourcePolicy(text: string): string | undefined {
  if (!text.trim()) return 'Enter a policy document, or delete the policy instead.';
  let policy: unknown;
  try {
    policy = JSON.parse(text);
  } catch (failure) {
    return `The policy is not valid JSON: ${(failure as Error).message}`;
  }
  if (typeof policy !== 'object' || policy === null || Array.isArray(policy)) {
    return 'The policy must be a JSON object with a Statement element.';
  }
  if (!Object.hasOwn(policy, 'Statement')) return 'The policy must contain a Statement element.';
  // Counts UTF-8 bytes of the text as entered, blanks included, so "é" counts as two.
  if (new TextEncoder().encode(text).length > MAX_POLICY_BYTES)
    return "The policy is larger than DynamoDB's 20 KB limit.";
  return undefined;
}

/** Equal for documents that differ in their layout only. */
export function normalizePolicyText(text: string | undefined = ''): string {
  // Members keep their order, so documents that order them differently stay unequal.
  return rewriteJson(text) ?? text.trim();
}

export function formatPolicyJson(text: string): string {
  return rewriteJson(text, 2) ?? text;
}

function rewriteJson(text: string, indent?: number): string | undefined {
  try {
    return JSON.stringify(JSON.parse(text), null, indent);
  } catch {
    return undefined;
  }
}
