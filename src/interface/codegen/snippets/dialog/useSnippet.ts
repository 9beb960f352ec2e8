import { useEffect, useState } from 'react';
import type { Item } from '../../../../shared/values';
import { safeErrorMessage } from '../../../platform/safeErrors';
import type { CodeGenerationOptions, CodeTarget } from '../codeTargets';
import { renderCodeTemplate } from '../renderCodeTemplate';
import type { SnippetRequest } from '../SnippetRequest';
import { ItemTypes } from './ItemTypes';

interface SnippetInput {
  codeTarget: CodeTarget;
  options: CodeGenerationOptions;
  /** Fails with a sentence for the user. */
  readRequest: () => SnippetRequest;
  /** Those that the tab has loaded. */
  items: Iterable<Item>;
}

export interface Snippet {
  code: string;
  /** The language of the code, which may be the one before while new code is written. */
  codeTarget?: CodeTarget;
  error?: string;
}

/** Writes the snippet anew at every change, as long as somebody sees it. */
export function useSnippet({ codeTarget, options, readRequest, items }: SnippetInput, isVisible: boolean): Snippet {
  const [snippet, setSnippet] = useState<Snippet>({ code: '' });
  const [itemTypes] = useState(() => new ItemTypes());

  useEffect(() => {
    if (!isVisible) return;
    let isCurrent = true;
    async function write(): Promise<string> {
      const request = readRequest();
      const generate = options.type_safety && codeTarget.typesGenerator;
      const types = generate ? await itemTypes.typesFor(items, generate, () => isCurrent) : '';
      return renderCodeTemplate(codeTarget, request, { options, types });
    }
    write().then(
      code => isCurrent && setSnippet({ code, codeTarget }),
      (failure: unknown) => isCurrent && setSnippet(last => ({ ...last, error: safeErrorMessage(failure) })),
    );
    return () => {
      isCurrent = false;
    };
  }, [codeTarget, options, readRequest, items, isVisible, itemTypes]);

  return snippet;
}
