import "fake-indexeddb/auto";
import { LOCAL_STORES } from "../../app/renderer/core/records/stores";
import { updateStores } from "../../app/renderer/local/database";

/** Gives a unit test the local database, without records. */
export const emptyDatabase = () =>
  updateStores(LOCAL_STORES, (store) => {
    for (const name of LOCAL_STORES) store(name).clear();
  });
