/**
 * The page places the button by `--menu-button-left` and `--menu-button-top`, and colours all of it by its own tokens.
 * Without them the menu follows the page's `color-scheme`.
 */
export const pageMenuStyle = `
:host {
  all: initial;
  color-scheme: inherit;
  --edge: light-dark(var(--line, #e3e6eb), var(--line-strong, #363e49));
  position: fixed;
  z-index: 2147483647;
  left: var(--menu-button-left, 10px);
  top: var(--menu-button-top, 7px);
  font: 500 var(--size, 13px) / 18px var(--font-ui, system-ui, sans-serif);
  color: var(--text, light-dark(#16191f, #e7eaef));
  -webkit-font-smoothing: antialiased;
  user-select: none;
}
button {
  all: unset;
  display: grid;
  place-items: center;
  width: 28px;
  height: 28px;
  border-radius: var(--radius-control, 6px);
  color: var(--text-soft, light-dark(#4d5563, #a9b1bd));
}
button:hover, button[aria-expanded=true] {
  background: var(--hover, light-dark(#eceef2, #20262e));
  color: var(--text, light-dark(#16191f, #e7eaef));
}
button:focus-visible {
  outline: 2px solid var(--focus, light-dark(#6a6af0, #8586ff));
}
svg {
  width: 17px;
  height: 17px;
  fill: none;
  stroke: currentColor;
  stroke-width: 1.75;
  stroke-linecap: round;
}
.layer {
  all: unset;
  position: fixed;
  inset: 0;
}
.layer:not(:popover-open) {
  display: none;
}
[role=menu] {
  position: absolute;
  box-sizing: border-box;
  min-width: 176px;
  max-width: 380px;
  max-height: calc(100vh - 12px);
  overflow-y: auto;
  padding: 4px;
  outline: none;
  border: 1px solid var(--edge);
  border-radius: var(--radius-field, 8px);
  background: var(--raised, light-dark(#ffffff, #1b2027));
  box-shadow: var(--shadow-menu, 0 1px 2px rgb(0 0 0 / 15%), 0 8px 24px rgb(0 0 0 / 25%));
}
[role=menuitem] {
  display: flex;
  align-items: baseline;
  gap: 24px;
  height: 28px;
  padding: 0 8px;
  border-radius: var(--radius-control, 6px);
  line-height: 28px;
  cursor: default;
  outline: none;
}
[role=menuitem]:focus, [role=menuitem][aria-expanded=true] {
  background: color-mix(in srgb, currentColor 8%, transparent);
}
.with-keyboard [role=menuitem]:focus {
  outline: 2px solid var(--focus, light-dark(#6a6af0, #8586ff));
  outline-offset: -2px;
}
[role=menuitem][aria-disabled=true], .keys, .arrow {
  color: var(--text-faint, light-dark(#5f6775, #8b94a2));
}
.label {
  flex: 1;
  overflow: hidden;
  white-space: nowrap;
  text-overflow: ellipsis;
}
.keys {
  font-weight: 400;
  font-size: var(--size-small, 11.5px);
}
.arrow {
  align-self: center;
  width: 5px;
  height: 5px;
  margin-right: 3px;
  border: solid;
  border-width: 1.5px 1.5px 0 0;
  rotate: 45deg;
}
[role=separator] {
  height: 1px;
  margin: 4px 0;
  background: var(--edge);
}
`;
