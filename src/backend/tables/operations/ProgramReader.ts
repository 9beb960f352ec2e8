import type { AnyNode, CallExpression, Node, ObjectExpression, Property, SpreadElement } from 'acorn';
import { type Item, type LosslessValue, mapOf, parseNumber } from '../../../shared/values';
import { NUMBER_PATTERN } from '../../../shared/values/tags';

/**
 * Reads values out of a program without running it. It knows the forms in which a generated program writes values, and
 * fails on every other one.
 */
export class ProgramReader {
  constructor(private readonly code: string) {}

  /** The text of a part without its blanks and line breaks. */
  textOf({ start, end }: Node): string {
    return this.code.slice(start, end).replace(/\s+/g, '');
  }

  /** The members of an item or a request, which itself is never read as a value that it may look like. */
  readMembers(node: ObjectExpression, read = (member: AnyNode) => this.readValue(member)): Item {
    return Object.fromEntries(
      node.properties.map(property => [this.#nameOf(property), read((property as Property).value)]),
    );
  }

  readValue(node: AnyNode): LosslessValue {
    switch (node.type) {
      case 'Literal':
        if (typeof node.value === 'number') return this.#readNumber(node);
        if (node.value === null ? node.raw === 'null' : ['string', 'boolean'].includes(typeof node.value)) {
          return node.value as string | boolean | null;
        }
        break;
      case 'UnaryExpression':
        if (node.operator === '-') return this.#readNumber(node);
        break;
      case 'ArrayExpression':
        return node.elements.map(element => this.readValue(element ?? node));
      case 'ObjectExpression':
        return mapOf(this.readMembers(node));
      case 'CallExpression':
        return this.#readCall(node);
    }
    throw this.refuse(node);
  }

  refuse(node: Node): Error {
    const line = this.code.slice(0, node.start).split('\n').length;
    const [text = ''] = this.code.slice(node.start, node.end).split('\n');
    return new Error(
      `Sorvanta only runs operations as the Operation Builder writes them. Line ${line} is different: ${text.slice(0, 80)}`,
    );
  }

  /** By its text, since a double would lose digits. */
  #readNumber(node: Node): LosslessValue {
    const text = this.textOf(node);
    if (!NUMBER_PATTERN.test(text)) throw this.refuse(node);
    return parseNumber(text);
  }

  #readCall(node: CallExpression): LosslessValue {
    const [first, second] = node.arguments;
    const value = first && this.readValue(first);
    switch (this.textOf(node.callee)) {
      case 'Buffer.from':
        if (typeof value === 'string' && second && this.readValue(second) === 'base64') {
          // Blanks and missing padding are allowed here.
          return { $binary: Buffer.from(value, 'base64').toString('base64') };
        }
        break;
      case 'dynamoDB.createSet':
        if (Array.isArray(value)) return { $set: value };
        break;
      case 'DynamoDB.Converter.output': {
        const number = value !== null && typeof value === 'object' && 'N' in value ? value.N : undefined;
        if (typeof number === 'string') return parseNumber(number);
        break;
      }
      case 'Number':
        if (typeof value === 'string') return parseNumber(value);
        break;
    }
    throw this.refuse(node);
  }

  /** Written plainly, "__proto__" would be no member but the parent of its object. */
  #nameOf(property: Property | SpreadElement): string {
    if (property.type !== 'Property' || property.kind !== 'init' || property.method || property.shorthand) {
      throw this.refuse(property);
    }
    const { key, computed } = property;
    const name = key.type === 'Identifier' && !computed ? key.name : key.type === 'Literal' ? key.value : undefined;
    if (typeof name !== 'string' || computed !== (name === '__proto__')) throw this.refuse(property);
    return name;
  }
}
