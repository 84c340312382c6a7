import { expect, test } from "vitest";
import { order } from "./records/samples/order";
import { describeTyped } from "./typedChanges";

test("a payment that has to be typed again is told with what the balance paid of it: the box takes the rest alone", () => {
  const opened = order({ receivedAmount: 0 });
  expect(describeTyped(opened, { ...opened, receivedAmount: 150, prepayAmount: 50 })).toBe(
    "已收（毛） 150.00；已收里有预存抵扣 50.00",
  );
  expect(describeTyped(opened, { ...opened, remark: "自取" })).toBe("备注 自取");
});
