/** What stands in the way, else what has just been done. */
export function FormMessage({ error, info }: { error: string; info: string }) {
  if (error) {
    return (
      <p className="login-error" role="alert">
        {error}
      </p>
    );
  }
  return (
    info && (
      <p className="ok" role="status">
        {info}
      </p>
    )
  );
}

/** The service's own sentence, or the form's when there is none. */
export const messageOf = (error: unknown, fallback: string) => (error instanceof Error && error.message) || fallback;
