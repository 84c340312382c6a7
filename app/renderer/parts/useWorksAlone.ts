import { useApp } from "../state/useApp";

/** Whether the owner has no employees: there is nobody whose orders want approval. */
export function useWorksAlone(): boolean {
  const { isOwner, users, mode } = useApp();
  // Without the service nobody is listed, not even the owner.
  const isListed = mode === "local" || users.length > 0;
  return isOwner && isListed && users.every(({ role }) => role === "owner");
}
