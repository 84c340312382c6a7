import "fake-indexeddb/auto";
import { updateStores } from "../../app/renderer/core/database";
import { LOCAL_STORES } from "../../app/renderer/core/records/stores";

/** Gives a unit test the local database, without records. */
export const emptyDatabase = () =>
  updateStores(LOCAL_STORES, (store) => {
    for (const name of LOCAL_STORES) store(name).clear();
  });
