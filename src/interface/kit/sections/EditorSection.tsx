/*
 * Shows the code editor in four settings: an editable JSON text, a read-only program, a read-only
 * statement and an editor inside a dialog. The editable sample and the dialog draw on the same
 * text state and the same change handler, so what is typed in one is there in the other. The
 * counters beside the first sample make its callbacks visible.
 */
import { useState } from 'react';
import { Button, CodeEditor, ModalBase, ModalFooter, PanelFrame } from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * Holds a string, a number, a boolean, a null, an array and an object, so the highlighting of
 * every JSON kind can be seen at once.
 */
const item = `{
  "customerId": "C-10442",
  "total": 37.5,
  "gift": true,
  "note": null,
  "lines": [{ "product": "P-7", "count": 2 }]
}`;

const program = `import boto3

# Reads one page of items.
client = boto3.client("dynamodb", region_name="eu-west-1")
response = client.scan(TableName="orders", Limit=100)
`;

export function EditorSection() {
  const [text, setText] = useState(item);
  const [edits, setEdits] = useState(0);
  // Rises only when the editable sample calls onExecute; the dialog's editor gets no such handler.
  const [runs, setRuns] = useState(0);
  const [isOpen, setOpen] = useState(false);

  // Both editable editors report here with their whole new text, which replaces the old one. The
  // button that replaces the text calls setText directly, so that click adds to the edit count
  // only if the editor itself answers the new value with onChange.
  function change(changed: string) {
    setText(changed);
    setEdits(edits + 1);
  }

  return (
    <Section title="Code editor">
      <Sample name="editable">
        <PanelFrame className="w-full">
          <CodeEditor
            aria-label="Item"
            language="json"
            height={180}
            value={text}
            onChange={change}
            onExecute={() => setRuns(runs + 1)}
          />
        </PanelFrame>
        <Button size="xs" onClick={() => setText('{ "replaced": true }')}>
          Replace the text
        </Button>
        <Button size="xs" onClick={() => setOpen(true)}>
          In a dialog
        </Button>
        <output className="text-soft">
          Edits: {edits}, runs: {runs}
        </output>
      </Sample>
      <Sample name="read-only">
        <PanelFrame className="w-full">
          <CodeEditor
            aria-label="Program"
            language="python"
            height={130}
            value={program}
            options={{ readOnly: true }}
          />
        </PanelFrame>
      </Sample>
      <Sample name="statement">
        <PanelFrame className="w-full">
          <CodeEditor
            aria-label="Statement"
            language="sql"
            height={40}
            value={`SELECT COUNT(*) FROM "orders" WHERE status = 'paid' AND total > 50`}
            options={{ readOnly: true }}
          />
        </PanelFrame>
      </Sample>
      <ModalBase
        modalTitle="Edit Item"
        className="h-[70vh] sm:w-200"
        isVisible={isOpen}
        onClose={() => setOpen(false)}
        noContentOverflow
        content={() => <CodeEditor aria-label="Edited item" language="json" value={text} onChange={change} />}
        footer={() => (
          <ModalFooter>
            <Button onClick={() => setOpen(false)}>Done</Button>
          </ModalFooter>
        )}
      />
    </Section>
  );
}
