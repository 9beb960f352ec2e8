import { ItemEditorWindow } from '../../screens';
import { WindowFrame } from './WindowFrame';

/** The window of one item. It has no stores: it saves through the main window. */
export function EditorWindow() {
  return (
    <WindowFrame>
      <ItemEditorWindow />
    </WindowFrame>
  );
}
