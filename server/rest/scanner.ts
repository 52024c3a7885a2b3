/*
 * Reads a parameter through one shared position, which successful reads move forward and peek
 * leaves alone. Small steps such as take and need combine into names, JSON paths, lists and nested
 * brackets, with callers supplying the reader for an item. A failure throws a 400 error that gives
 * the position as a column counted from 1.
 */
import { ApiError } from '../errors';

/**
 * A hyphen belongs to a name unless ">" follows: "first-name" is one name, but "data->key" stops
 * after "data".
 */
const NAME_PATTERN = /[\p{L}\p{N}_$]+(?:-(?!>)[\p{L}\p{N}_$]+)*/uy;
const MAX_NESTING = 24;

/** A column with an optional path into its JSON value. */
export interface Field {
  name: string;
  path: { key: string; asText: boolean }[];
}

/** Parses one request parameter from left to right. */
export class Scanner {
  at = 0;
  private depth = 0;

  constructor(
    readonly text: string,
    private readonly subject: string,
  ) {}

  get ended() {
    return this.at >= this.text.length;
  }

  peek(token: string) {
    return this.text.startsWith(token, this.at);
  }

  take(token: string) {
    if (!this.peek(token)) return false;
    this.at += token.length;
    return true;
  }

  need(token: string) {
    if (!this.take(token)) this.fail(`"${token}" expected`);
  }

  end() {
    if (!this.ended) this.fail('end of text expected');
  }

  /** Reads a name, plain or in double quotes. */
  name(): string {
    if (this.peek('"')) return this.quoted();
    // The sticky pattern is shared by all scanners and keeps its own position, so it must be set
    // before each match.
    NAME_PATTERN.lastIndex = this.at;
    const word = NAME_PATTERN.exec(this.text)?.[0];
    if (!word) return this.fail('a name expected');
    this.at += word.length;
    return word;
  }

  quoted(): string {
    this.need('"');
    let value = '';
    while (!this.ended) {
      const letter = this.text[this.at++];
      if (letter === '"') return value;
      // A backslash makes the next character literal, so \" adds a quote instead of ending the
      // value.
      value += letter === '\\' && !this.ended ? this.text[this.at++] : letter;
    }
    return this.fail('closing quote expected');
  }

  /** Reads everything before the first of these characters. */
  until(characters: string): string {
    const start = this.at;
    while (!this.ended && !characters.includes(this.text[this.at])) this.at++;
    return this.text.slice(start, this.at);
  }

  rest(): string {
    const value = this.text.slice(this.at);
    this.at = this.text.length;
    return value;
  }

  field(): Field {
    return { name: this.name(), path: this.path() };
  }

  path(): Field['path'] {
    const path: Field['path'] = [];
    // The properties are evaluated in this order, so the second ">" is consumed before the name is
    // read. "->a->>b" gives a as JSON and b as text.
    while (this.take('->')) path.push({ asText: this.take('>'), key: this.name() });
    return path;
  }

  list<T>(item: () => T): T[] {
    const items = [item()];
    while (this.take(',')) items.push(item());
    return items;
  }

  /** Reads nested brackets up to a maximum depth. */
  nested<T>(read: () => T): T {
    // Level 24 still passes and level 25 fails.
    if (++this.depth > MAX_NESTING) this.fail('nested too deeply');
    const result = read();
    this.depth--;
    return result;
  }

  fail(details: string): never {
    throw new ApiError(400, {
      code: 'PGRST100',
      message: `"failed to parse ${this.subject} (${this.text.slice(0, 200)})" (line 1, column ${this.at + 1})`,
      details,
      hint: null,
    });
  }
}
