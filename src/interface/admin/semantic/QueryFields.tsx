/*
 * Draws the input for a semantic search according to the mode of the draft: a text with its
 * embedding model, a pasted vector, or a note about the item whose embedding is used. The draft
 * lives with the parent, and each field sends only the members it changes through onEdit. Warnings
 * about dimensions are advice here; they do not disable any field.
 */
import type { EmbeddingModelId, VectorIndexDescription } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { Callout, Checkbox, HelperText, NativeSelect, TextArea, Toggle } from '../../ui';
import { type SearchDraft, servesDimensions } from './useSemanticSearch';
import { vectorOfItem } from './vectorIndexes';

/**
 * The text fields compare the chosen model with the V2 id to decide on the normalization toggle,
 * so a change to that id has to be made there as well.
 */
const EMBEDDING_MODELS: { value: EmbeddingModelId; label: string }[] = [
  { value: 'amazon.titan-embed-text-v2:0', label: 'Amazon Titan Text Embeddings V2' },
  { value: 'amazon.titan-embed-text-v1', label: 'Amazon Titan Text Embeddings G1' },
];

export interface QueryFieldsProps {
  draft: SearchDraft;
  index: VectorIndexDescription;
  /**
   * Read only in item mode, where a missing item or one without a fitting embedding leads to the
   * warning.
   */
  sourceItem: Item | undefined;
  isBusy: boolean;
  onEdit: (changes: Partial<SearchDraft>) => void;
}

/** What to search for, in the way that the user has chosen. */
export function QueryFields(props: QueryFieldsProps) {
  const { draft, index, sourceItem, isBusy, onEdit } = props;
  // An index without a vector attribute gives an empty name instead of an error while rendering.
  const { Dimensions, VectorAttribute: { AttributeName = '' } = {} } = index;
  // There is no default, so a new mode needs its own case here or nothing is drawn for it.
  switch (draft.mode) {
    case 'text':
      return <TextQueryFields {...props} />;
    case 'vector':
      return (
        <TextArea
          label="Query vector"
          placeholder={`Paste ${Dimensions} numbers as a JSON array`}
          rows={3}
          value={draft.vectorText}
          onChange={vectorText => onEdit({ vectorText })}
          isDisabled={isBusy}
        />
      );
    case 'item':
      return vectorOfItem(sourceItem, index) ? (
        <Callout>
          Using the selected item's {AttributeName} embedding ({Dimensions} dimensions). The source item may appear in
          results. Unsaved values are used as shown.
        </Callout>
      ) : (
        <Callout tone="warning">
          This item has no {Dimensions}-dimension embedding in {AttributeName}. Choose another index or paste a vector.
        </Callout>
      );
  }
}

/**
 * The confirmation vouches for one particular pair of model and normalization. Changing either
 * therefore sends isModelConfirmed: false in the same edit, and the user has to tick the box
 * again; editing the text leaves the tick alone. The toggle is hidden for other models than V2,
 * but the draft keeps its normalize value, so it is back as it was when V2 is chosen again.
 */
function TextQueryFields({ draft, index, isBusy, onEdit }: QueryFieldsProps) {
  const { text, modelId, normalize, isModelConfirmed } = draft;
  return (
    <>
      <TextArea
        label="Search by meaning"
        placeholder="Customers having trouble with payments…"
        rows={2}
        value={text}
        onChange={typed => onEdit({ text: typed })}
        isDisabled={isBusy}
      />
      <div className="flex flex-wrap items-end gap-4">
        <NativeSelect
          label="Embedding model"
          options={EMBEDDING_MODELS}
          value={modelId}
          onChange={chosen => onEdit({ modelId: chosen, isModelConfirmed: false })}
          isDisabled={isBusy}
        />
        {modelId === 'amazon.titan-embed-text-v2:0' && (
          <Toggle
            className="pb-1.5"
            label="Normalize embeddings"
            isSelected={normalize}
            onChange={isOn => onEdit({ normalize: isOn, isModelConfirmed: false })}
            isDisabled={isBusy}
          />
        )}
      </div>
      <HelperText>
        Your query text is sent to Amazon Bedrock in this table’s Region, using the selected AWS profile. Bedrock
        inference and vector search charges apply.
      </HelperText>
      {!servesDimensions(modelId, index) && (
        <Callout tone="warning">
          This model does not support {index.Dimensions} dimensions. Select a matching model or paste a vector from your
          embedding provider.
        </Callout>
      )}
      <Checkbox
        label="My indexed embeddings use this model and normalization"
        isSelected={isModelConfirmed}
        onChange={isOn => onEdit({ isModelConfirmed: isOn })}
        isDisabled={isBusy}
      />
    </>
  );
}
