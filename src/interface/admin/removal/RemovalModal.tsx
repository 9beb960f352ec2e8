import type { ReactNode } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import {
  Button,
  Callout,
  HelperText,
  type Icon,
  ModalBase,
  type ModalBaseProps,
  ModalBody,
  ModalFooter,
  ProgressBar,
  Spinner,
} from '../../ui';
import { useUnsavedWarning } from '../../workspace';
import { ConfirmationField } from '../parts/ConfirmationField';

export interface RemovalModalProps extends Pick<ModalBaseProps, 'isVisible' | 'onClose'> {
  /** Names the dialog and the button that begins. */
  title: string;
  tablePath: string;
  icon: Icon;
  /** What has to be typed first. */
  word: string;
  typedText: string;
  onTyped: (text: string) => void;
  onConfirm: () => void;
  /** What is about to be lost. */
  children: ReactNode;
  isBusy: boolean;
  status: string;
  /** In percent, where it is known. */
  progress?: number | undefined;
  /** Takes the place of the button that closes while the work runs. */
  cancelButton?: ReactNode;
}

/** Asks before a table loses everything, and shows how that goes. */
export function RemovalModal(props: RemovalModalProps) {
  const { title, icon, word, typedText, isBusy, status, progress, cancelButton, onClose } = props;
  const { profileName, region } = parseTablePath(props.tablePath);
  const canConfirm = typedText === word && !isBusy;
  const confirm = () => canConfirm && props.onConfirm();
  // The work would end half done with the page.
  useUnsavedWarning(isBusy);
  return (
    <ModalBase
      isVisible={props.isVisible}
      onClose={onClose}
      onSubmit={confirm}
      isBusy={isBusy}
      modalTitle={title}
      content={() => (
        <ModalBody>
          <Callout tone="danger" icon title="Are you absolutely sure?">
            {props.children}
          </Callout>
          {/* Other profiles may have a table of the same name. */}
          <HelperText>
            Profile <b>{profileName}</b>, region <b>{region}</b>
          </HelperText>
          {/*
           * Disabled, it loses the focus: a new one takes it back when the work has failed. Beside a button that cancels it
           * must stay, since that button would have the focus next, and a second Enter would stop what the first began.
           */}
          <ConfirmationField
            key={String(isBusy && !cancelButton)}
            autoFocus
            word={word}
            value={typedText}
            onChange={props.onTyped}
            isDisabled={isBusy}
          />
          {isBusy && progress !== undefined && <ProgressBar label={title} value={progress} />}
          {status && (
            <div role="status" className="flex items-center gap-2 tabular-nums wrap-anywhere">
              {isBusy && <Spinner />}
              {status}
            </div>
          )}
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          {(isBusy && cancelButton) || (
            <Button isDisabled={isBusy} onClick={onClose}>
              Cancel
            </Button>
          )}
          {/* It stays beside the button that cancels, which must not be where all can be begun again. */}
          {(!isBusy || cancelButton) && (
            <Button variant="danger" icon={icon} isLoading={isBusy} isDisabled={!canConfirm} onClick={confirm}>
              {title}
            </Button>
          )}
        </ModalFooter>
      )}
    />
  );
}
