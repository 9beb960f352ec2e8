/*
 * Lets the user pick the display font from a fixed list, saves it and applies it at once, without
 * a reload.
 */
import { Select } from '../../../ui';
import { applyFont } from '../../root/start/applyFont';
import { SettingBlock } from '../parts/SettingBlock';
import { useTextSetting } from '../parts/useSetting';

/** The values are classes of ui/styles/fonts.css. */
const FONT_OPTIONS = [
  { value: 'system-ui', label: 'System UI' },
  { value: 'inter', label: 'Inter' },
  { value: 'roboto', label: 'Roboto' },
  { value: 'source-sans-pro', label: 'Source Sans Pro' },
  { value: 'ibm-plex-mono', label: 'IBM Plex Mono' },
];

/**
 * A stored font outside the list is passed as undefined, so nothing appears selected instead of an
 * unknown value.
 */
export function FontFamily() {
  const [font, setFont] = useTextSetting('font');
  return (
    <SettingBlock title="Font Family" hint="Customize font used for displaying text">
      <Select
        aria-label="Font family"
        options={FONT_OPTIONS}
        value={FONT_OPTIONS.some(({ value }) => value === font) ? font : undefined}
        onChange={chosen => {
          // Saved before applyFont runs, because that call is not told which font was chosen.
          setFont(chosen);
          applyFont();
        }}
      />
    </SettingBlock>
  );
}
