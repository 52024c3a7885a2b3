import type pg from 'pg';

/** One statement; values go as text, the database reads them as the type the statement wants. */
export interface Step {
  text: string;
  values?: (string | null)[];
}

export interface StepResult {
  rows: (string | null)[][];
  /** Rows a write has touched. */
  affected: number;
}

/** The part of the driver's connection that statements are sent over. */
interface WireConnection {
  stream: { cork(): void; uncork(): void };
  parse(statement: { name: string; text: string }): void;
  bind(values: { statement: string; values: (string | null)[] }): void;
  execute(portal: object): void;
  close(statement: { type: 'S'; name: string }): void;
  sync(): void;
}

/** Statements a connection knows already; the flag tells whether the last use went well. */
const preparedStatements = new WeakMap<WireConnection, Map<string, { name: string; sound: boolean }>>();
const MAX_PREPARED_STATEMENTS = 300;

/**
 * Sends several statements at once and waits for all of them: one round trip, and without a `begin` one
 * transaction, which the first error undoes.
 */
export const runPipeline = (client: pg.ClientBase, steps: Step[]) =>
  new Promise<StepResult[]>((resolve, reject) => {
    client.query(new Pipeline(steps, resolve, reject) as unknown as pg.Submittable);
  });

class Pipeline {
  private readonly results: StepResult[] = [];
  private current: StepResult = { rows: [], affected: 0 };
  private readonly statements: { sound: boolean }[] = [];

  constructor(
    private readonly steps: Step[],
    private readonly resolve: (results: StepResult[]) => void,
    private readonly reject: (error: Error) => void,
  ) {}

  submit(wire: WireConnection) {
    const statements = preparedStatements.get(wire) ?? new Map<string, { name: string; sound: boolean }>();
    preparedStatements.set(wire, statements);
    wire.stream.cork();
    for (const { text, values = [] } of this.steps) {
      let statement = statements.get(text);
      if (!statement?.sound) {
        if (statement) wire.close({ type: 'S', name: statement.name });
        else
          statement = {
            name: statements.size < MAX_PREPARED_STATEMENTS ? `kept_${statements.size}` : '',
            sound: false,
          };
        if (statement.name) statements.set(text, statement);
        wire.parse({ name: statement.name, text });
      }
      statement.sound = Boolean(statement.name);
      this.statements.push(statement);
      wire.bind({ statement: statement.name, values });
      wire.execute({});
    }
    wire.sync();
    wire.stream.uncork();
  }

  handleDataRow({ fields }: { fields: (string | null)[] }) {
    this.current.rows.push(fields);
  }

  handleCommandComplete({ text }: { text: string }) {
    this.current.affected = Number(/ (\d+)$/.exec(text)?.[1] ?? 0);
    this.results.push(this.current);
    this.current = { rows: [], affected: 0 };
  }

  handleEmptyQuery() {
    this.handleCommandComplete({ text: '' });
  }

  handleRowDescription() {}

  /** Which of the statements arrived is unknown then: each is prepared anew at its next use. */
  handleError(error: Error) {
    for (const statement of this.statements) statement.sound = false;
    this.reject(error);
  }

  handleReadyForQuery() {
    this.resolve(this.results);
  }
}
