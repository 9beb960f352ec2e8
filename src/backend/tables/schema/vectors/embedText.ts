/*
 * Turns the text of a search into a vector through a Bedrock model. `checkTextQuery` settles the
 * request's body before a client is made, so a query that does not fit the index costs nothing.
 * The call then runs inside `permitted`, which is told the action and resource concerned, and the
 * model's JSON answer is reduced to the vector and its token count.
 */
import {
  EMBEDDING_DIMENSIONS,
  type VectorIndexDescription,
  type VectorQuery,
} from '../../../../shared/protocol/tableTools';
import { bedrockClient } from '../../../connections/awsClients';
import { withCredentialRefresh } from '../../../connections/credentials/refresh/runWithCredentialRefresh';
import type { DynamoTable } from '../../../connections/table/DynamoTable';
import { permitted } from './permitted';

const MAX_QUERY_LENGTH = 10_000;

interface TextQuery extends Pick<Extract<VectorQuery, { mode: 'text' }>, 'modelId'> {
  /** The body of the model's request. */
  body: { inputText: string; dimensions?: number | undefined; normalize?: boolean };
}

/**
 * `embedding` is passed on as the model gave it, so its type is left open and the caller has to
 * check it.
 */
interface Embedding {
  embedding: unknown;
  inputTokens: number | undefined;
}

/** Has a model turn the text into a vector that the index can be searched for. AWS bills it, so it is asked once. */
export async function embedText(
  { profile, region }: DynamoTable,
  index: VectorIndexDescription,
  query: Extract<VectorQuery, { mode: 'text' }>,
  abortSignal: AbortSignal,
): Promise<Embedding> {
  const { modelId, body } = checkTextQuery(index, query);
  const { name, credentials } = profile;
  // No retries, as a repeated request could be billed again.
  const limits = { retries: 0, connectTimeoutMs: 5_000, timeoutMs: 20_000 };
  const client = await bedrockClient({ profile: name, region, credentials, ...limits });
  const bedrock = withCredentialRefresh(client, profile);
  const permission = {
    action: 'bedrock:InvokeModel',
    resource: `model ${modelId} in ${region}`,
    refusal: 'Your AWS profile cannot create query embeddings.',
  };
  const json = 'application/json';
  const request = { modelId, contentType: json, accept: json, body: JSON.stringify(body) };
  const answer = await permitted(permission, () => bedrock.invokeModel(request, { abortSignal }));
  const { embedding, inputTextTokenCount } = JSON.parse(new TextDecoder().decode(answer.body));
  return { embedding, inputTokens: inputTextTokenCount };
}

function checkTextQuery(
  { Dimensions: dimensions }: VectorIndexDescription,
  { text, modelId, normalize, modelConfirmed }: Extract<VectorQuery, { mode: 'text' }>,
): TextQuery {
  // Vectors of another model can have the right length and still give meaningless distances, which
  // no check here could notice, so the user has to confirm.
  if (modelConfirmed !== true) {
    throw new Error('Confirm that the embedding model and normalization match your indexed data.');
  }
  // The limit counts the text as sent, including spaces around it; text of nothing but spaces is
  // refused.
  if (typeof text !== 'string' || !text.trim() || text.length > MAX_QUERY_LENGTH) {
    throw new Error('Enter a search query of 1 to 10,000 characters.');
  }
  // `hasOwn` keeps inherited names such as `constructor` from counting as models. An unknown model
  // has no dimensions and fails the next check.
  const supported: readonly unknown[] = Object.hasOwn(EMBEDDING_DIMENSIONS, modelId)
    ? EMBEDDING_DIMENSIONS[modelId]
    : [];
  if (!supported.includes(dimensions)) {
    throw new Error(
      "The selected Titan model does not support this index's dimensions. Use a matching model or paste a vector.",
    );
  }
  // This model gets the text alone, so `normalize` is not asked for here; the others need both
  // settings.
  if (modelId === 'amazon.titan-embed-text-v1') return { modelId, body: { inputText: text } };
  if (typeof normalize !== 'boolean') throw new Error('Choose the normalization used for indexed embeddings.');
  return { modelId, body: { inputText: text, dimensions, normalize } };
}
