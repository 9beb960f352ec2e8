export const languages = ['Typescript', 'Javascript', 'Python (boto3)', 'Rust (rusoto)', 'Go', 'Ruby', 'Java'] as const;
export type Language = (typeof languages)[number];

const PROMISES = 'Prefer promises over callbacks';

/** By the language's name in small letters. */
const languageSpecific: Readonly<Record<string, string>> = {
  // It can be run at once, where there are no modules.
  javascript: `The DynamoDB.DocumentClient of the AWS SDK is there already, as \`db\`: neither import nor require anything, and keep every await inside a function. ${PROMISES}`,
  typescript: PROMISES,
};

export const prompt = `You are DynamoDB expert. You are given a table with the following schema:
{schema}

Your task is to write code in {language} that will do what user asked for.${' '}

Here is the user input: {text}.

Respond ONLY with code that will do what user asked for. Do not respond with any other text. {languageSpecific}`;

/** What a language model is asked for. Placeholders in the user's own words stay as they are. */
export function fillPrompt(schema: string, language: Language, text: string): string {
  const hint = languageSpecific[language.toLowerCase()] ?? '';
  const values: Record<string, string> = { schema, language, text, languageSpecific: hint };
  return prompt.replace(/\{(schema|language|text|languageSpecific)\}/g, (_placeholder, name: string) => values[name]!);
}
