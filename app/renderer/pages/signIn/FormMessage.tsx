/** What stands in the way, else what has just been done. */
export const FormMessage = ({ error, info }: { error: string; info: string }) =>
  (error || info) && (
    <p className="login-message" role={error ? "alert" : "status"}>
      {error || info}
    </p>
  );
