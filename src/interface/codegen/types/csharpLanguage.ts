import type { Name } from 'quicktype-core';
import {
  CSharpTargetLanguage,
  NewtonsoftCSharpRenderer,
  newtonsoftCSharpOptions,
} from 'quicktype-core/dist/esm/language/CSharp/index.js';
import { getOptionValues } from 'quicktype-core/dist/esm/RendererOptions/index.js';
import { type Type, UnionType } from 'quicktype-core/dist/esm/Type/index.js';

type RendererArguments = ConstructorParameters<typeof NewtonsoftCSharpRenderer>;

/** C# for Newtonsoft.Json, without converters for places with values of several kinds: any object may stand there. */
export class CSharpLanguage extends CSharpTargetLanguage {
  override get supportsDiscriminatedUnions(): boolean {
    return false;
  }

  protected override makeRenderer(
    context: RendererArguments[1],
    options: Record<string, unknown>,
  ): NewtonsoftCSharpRenderer {
    return new AnyObjectRenderer(this, context, getOptionValues(newtonsoftCSharpOptions, options));
  }
}

class AnyObjectRenderer extends NewtonsoftCSharpRenderer {
  protected override nameForNamedType(type: Type): Name {
    // Wherever the library writes a name, it takes a text as well.
    return type instanceof UnionType ? ('object' as unknown as Name) : super.nameForNamedType(type);
  }

  protected override get haveNamedUnions(): boolean {
    return false;
  }

  /** Nothing refers to them. */
  protected override forEachUnion(): void {}
}
