import type { Name } from 'quicktype-core';
import { GoRenderer, GoTargetLanguage, goOptions } from 'quicktype-core/dist/esm/language/Golang/index.js';
import { getOptionValues } from 'quicktype-core/dist/esm/RendererOptions/index.js';
import { type Type, UnionType } from 'quicktype-core/dist/esm/Type/index.js';

type RendererArguments = ConstructorParameters<typeof GoRenderer>;

/** Go without functions of its own for places with values of several kinds: any value may stand there. */
export class GoLanguage extends GoTargetLanguage {
  protected override makeRenderer(context: RendererArguments[1], options: Record<string, unknown>): GoRenderer {
    return new AnyValueRenderer(this, context, getOptionValues(goOptions, options));
  }
}

class AnyValueRenderer extends GoRenderer {
  protected override nameForNamedType(type: Type): Name {
    // Wherever the library writes a name, it takes a text as well.
    return type instanceof UnionType ? ('interface{}' as unknown as Name) : super.nameForNamedType(type);
  }

  /** Nothing refers to them. */
  protected override forEachUnion(): void {}
}
