/*
 * Shows headings, helper text, key caps, shortened names and a card with a code block. It holds no
 * state and its buttons have no handlers, so the section looks the same on each render.
 */
import {
  Button,
  ButtonRow,
  CodeBlock,
  Heading,
  HelperText,
  Kbd,
  PanelFrame,
  SectionCard,
  SectionLabel,
  ShortenedName,
} from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * Two of the long names differ only after "-eu-", in "production" and "staging". In the narrow
 * column a cut at the end would make them look alike. The code block gets its JSON as a string in
 * braces, since JSX would read bare braces as an expression and fold the line breaks.
 */
export function TextSection() {
  return (
    <Section title="Text and frames">
      <Sample name="text">
        <div className="flex flex-col gap-2">
          <Heading>Global secondary indexes</Heading>
          <SectionLabel>Capacity mode</SectionLabel>
          <HelperText>A table may have up to 20 of them. Creating one reads the whole table.</HelperText>
          <p>
            <Kbd>Esc</Kbd> closes, <Kbd>↵</Kbd> opens, <Kbd>↑</Kbd> <Kbd>↓</Kbd> move, <Kbd>Ctrl+K</Kbd> searches
          </p>
        </div>
      </Sample>
      <Sample name="names">
        <div className="flex w-60 flex-col gap-2">
          {['orders', 'commerce-payments-invoices-eu-production', 'commerce-payments-invoices-eu-staging'].map(name => (
            <ShortenedName key={name} name={name} />
          ))}
        </div>
      </Sample>
      <Sample name="card">
        <SectionCard kicker="Network" title="Proxy" aside="2 of 4 set" className="w-full">
          <PanelFrame>
            <CodeBlock>{'{\n  "TableName": "orders",\n  "Limit": 100\n}'}</CodeBlock>
          </PanelFrame>
          <ButtonRow className="mt-3">
            <Button size="xs">Reset</Button>
            <Button size="xs" variant="accent">
              Apply
            </Button>
          </ButtonRow>
        </SectionCard>
      </Sample>
    </Section>
  );
}
