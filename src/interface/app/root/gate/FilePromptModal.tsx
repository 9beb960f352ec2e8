/*
 * Turns a window event into a question with a text field, and hands the trimmed text back through
 * the request's own resolve callback. The request in state is what keeps the dialog open;
 * answering or cancelling clears it.
 */
import { useState } from 'react';
import type { FilePromptRequest } from '../../../platform';
import { Button, Input, ModalBase, ModalBody, ModalFooter } from '../../../ui';
import { useWindowEvent } from './useWindowEvent';

export function FilePromptModal() {
  const [request, setRequest] = useState<FilePromptRequest>();
  const [text, setText] = useState('');
  const answer = text.trim();

  // The earlier request is answered with nothing before it is replaced, or its caller would wait
  // forever.
  useWindowEvent('sorvanta:file-prompt', next => {
    // Nobody can answer the earlier one any more.
    request?.resolve();
    setRequest(next);
    setText(next.initial);
  });

  function resolve(answer?: string): void {
    // After a cancel or an answer there is no request left, so closing again calls nobody.
    request?.resolve(answer);
    setRequest(undefined);
  }
  function submit(): void {
    // Enter reaches this even while the button is disabled, so blank text is refused here too.
    if (answer) resolve(answer);
  }

  return (
    <ModalBase
      isVisible={request !== undefined}
      modalTitle={request?.title ?? 'Choose file'}
      onClose={() => resolve()}
      onSubmit={submit}
      content={() => (
        <ModalBody>
          <Input label={request?.label} hint={request?.hint} value={text} onChange={setText} />
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={() => resolve()}>Cancel</Button>
          <Button variant="accent" isDisabled={!answer} onClick={submit}>
            {request?.button ?? 'Save'}
          </Button>
        </ModalFooter>
      )}
    />
  );
}
