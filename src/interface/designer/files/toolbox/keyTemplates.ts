import { attributeTypeInfo, type EntityModel, type Placeholder, parsePlaceholder } from '../../model';

/** A part of a template: literal text, or an attribute of the item. */
export type TemplatePart = string | Placeholder;

/** How the library makes an attribute out of others. */
export interface TemplatedAttributes {
  /** By their names: attributes that the library joins into another one, each at its position there. */
  readonly composites: ReadonlyMap<string, readonly [attribute: string, position: number]>;
  /** By its name: an attribute that a function makes, since the library's own way would lose something. */
  readonly computed: ReadonlyMap<string, readonly TemplatePart[]>;
}

export function templatedAttributesOf(entity: EntityModel, keyNames: ReadonlySet<string>): TemplatedAttributes {
  const templates = new Map(
    Object.entries(entity.attributes).flatMap(([name, { template }]) =>
      template
        ? [[name, template.split('#').map((part): TemplatePart => parsePlaceholder(part) ?? part)] as const]
        : [],
    ),
  );
  const uses = new Map<string, number>();
  for (const part of [...templates.values()].flat()) {
    if (typeof part !== 'string') uses.set(part.attribute, (uses.get(part.attribute) ?? 0) + 1);
  }
  /** The library joins only whole texts that serve nothing else. */
  const isJoinable = (part: TemplatePart): part is Placeholder =>
    typeof part !== 'string' &&
    part.path.length === 0 &&
    uses.get(part.attribute) === 1 &&
    !keyNames.has(part.attribute) &&
    !templates.has(part.attribute) &&
    attributeTypeInfo(entity.attributes[part.attribute]?.type).type === 'string';

  const composites = new Map<string, readonly [string, number]>();
  const computed = new Map<string, readonly TemplatePart[]>();
  for (const [name, parts] of templates) {
    if (parts.every(isJoinable)) {
      for (const [position, { attribute }] of parts.entries()) composites.set(attribute, [name, position]);
    } else computed.set(name, expand(name, templates));
  }
  return { composites, computed };
}

/** Puts the parts of a template in the place of an attribute that has one, whose value may not be known yet. */
function expand(
  name: string,
  templates: ReadonlyMap<string, readonly TemplatePart[]>,
  outer: ReadonlySet<string> = new Set(),
): readonly TemplatePart[] {
  const within = new Set(outer).add(name);
  return (templates.get(name) ?? []).flatMap(part => {
    const isTemplated = typeof part !== 'string' && part.path.length === 0 && templates.has(part.attribute);
    return isTemplated && !within.has(part.attribute) ? expand(part.attribute, templates, within) : [part];
  });
}
