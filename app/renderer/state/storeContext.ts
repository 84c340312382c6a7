import type { AuditedWrite } from "./auditedWrite";
import type { EntityWriter } from "./entityWriter";
import type { WithRecord } from "./recordLocks";
import type { RunSerialized } from "./serialChain";
import type { StateHub } from "./stateHub";
import type { ShowToast } from "./toasts";
import type { RecordVersions } from "./versions";

/** What the families of operations share. Each family is a function that takes it and gives its operations. */
export interface StoreContext {
  hub: StateHub;
  toast: ShowToast;
  versions: RecordVersions;
  writer: EntityWriter;
  auditedWrite: AuditedWrite;
  withRecord: WithRecord;
  /** Pulls, flushes and merges run on this one chain, so that they never overlap. */
  runSerialized: RunSerialized;
}
