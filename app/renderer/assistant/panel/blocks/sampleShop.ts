import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import type { AppStoreHandle } from "../../../state/appStore";

const RECORDS = {
  settings: { chartAnimation: true },
  customers: ["启明小学", "市一中", "老王面馆"].map((name) => customer({ id: name, name })),
  products: ["黑白打印", "彩色打印", "蓝图"].map((name) => product({ id: name, name, spec: "A4 双面", unit: "张" })),
};

/** A shop of which only the little is there that the cards of an answer read. */
export const SAMPLE_SHOP = { getSnapshot: () => RECORDS, subscribe: () => () => {} } as unknown as AppStoreHandle;
