import type { ComponentType } from 'react';
import { ButtonsSection } from './ButtonsSection';
import { ChoicesSection } from './ChoicesSection';
import { EditorSection } from './EditorSection';
import { FieldsSection } from './FieldsSection';
import { IconButtonsSection } from './IconButtonsSection';
import { ListsSection } from './ListsSection';
import { MenusSection } from './MenusSection';
import { ModalsSection } from './ModalsSection';
import { SchemaFormSection } from './SchemaFormSection';
import { StatusSection } from './StatusSection';
import { TabsSection } from './TabsSection';
import { TextSection } from './TextSection';
import { ToastsSection } from './ToastsSection';

/** Every section of the kit page, in the order shown. */
export const sections: ComponentType[] = [
  ButtonsSection,
  IconButtonsSection,
  MenusSection,
  ChoicesSection,
  TabsSection,
  StatusSection,
  ToastsSection,
  TextSection,
  FieldsSection,
  ListsSection,
  ModalsSection,
  EditorSection,
  SchemaFormSection,
];
