import { useApp } from "../state/useApp";

/** Whether the owner has no employees: there is nobody whose orders want approval. */
export function useWorksAlone(): boolean {
  const { isOwner, users } = useApp();
  return isOwner && users.every(({ role }) => role === "owner");
}
