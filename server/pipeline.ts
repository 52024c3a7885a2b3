import type pg from 'pg';

/** An SQL statement. Values are sent as text, and the database converts them to the parameter types. */
export interface PipelineStep {
  text: string;
  values?: (string | null)[];
}

export interface PipelineResult {
  rows: (string | null)[][];
  /** Number of rows that a write changed. */
  affected: number;
}

/** The low-level part of the `pg` connection that sends statements. */
interface WireConnection {
  stream: { cork(): void; uncork(): void };
  parse(statement: { name: string; text: string }): void;
  bind(values: { statement: string; values: (string | null)[] }): void;
  execute(portal: object): void;
  close(statement: { type: 'S'; name: string }): void;
  sync(): void;
}

/** Prepared statements by connection. After an error, `isUsable` is false. */
const preparedStatements = new WeakMap<WireConnection, Map<string, { name: string; isUsable: boolean }>>();
const MAX_PREPARED_STATEMENTS = 300;

/**
 * Sends several statements in one round trip and waits for all. Without `begin` they are one transaction,
 * rolled back by the first error.
 */
export const runPipeline = (client: pg.ClientBase, steps: PipelineStep[]) =>
  new Promise<PipelineResult[]>((resolve, reject) => {
    client.query(new Pipeline(steps, resolve, reject) as unknown as pg.Submittable);
  });

class Pipeline {
  private readonly results: PipelineResult[] = [];
  private current: PipelineResult = { rows: [], affected: 0 };
  private readonly statements: { isUsable: boolean }[] = [];

  constructor(
    private readonly steps: PipelineStep[],
    private readonly resolve: (results: PipelineResult[]) => void,
    private readonly reject: (error: Error) => void,
  ) {}

  submit(wire: WireConnection) {
    const statements = preparedStatements.get(wire) ?? new Map<string, { name: string; isUsable: boolean }>();
    preparedStatements.set(wire, statements);
    wire.stream.cork();
    for (const { text, values = [] } of this.steps) {
      let statement = statements.get(text);
      if (!statement?.isUsable) {
        if (statement) wire.close({ type: 'S', name: statement.name });
        else
          statement = {
            name: statements.size < MAX_PREPARED_STATEMENTS ? `kept_${statements.size}` : '',
            isUsable: false,
          };
        if (statement.name) statements.set(text, statement);
        wire.parse({ name: statement.name, text });
      }
      statement.isUsable = Boolean(statement.name);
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

  /**
   * Marks the sent statements as unusable, because it is unknown which ones were prepared before the error.
   */
  handleError(error: Error) {
    for (const statement of this.statements) statement.isUsable = false;
    this.reject(error);
  }

  handleReadyForQuery() {
    this.resolve(this.results);
  }
}
