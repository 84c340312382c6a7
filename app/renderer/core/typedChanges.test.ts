import { expect, test } from "vitest";
import { customer } from "./records/samples/customer";
import { order } from "./records/samples/order";
import { describeOthers, describeTyped } from "./typedChanges";

test("a payment that has to be typed again is told with what the balance paid of it: the box takes the rest alone", () => {
  const opened = order({ receivedAmount: 0 });
  expect(describeTyped(opened, { ...opened, receivedAmount: 150, prepayAmount: 50 })).toBe(
    "已收（毛） 150.00；已收里有预存抵扣 50.00",
  );
  expect(describeTyped(opened, { ...opened, remark: "自取" })).toBe("备注 自取");
});

test("of what others have changed, only that is told which the form would replace", () => {
  const opened = customer({ phone: "138", remark: "旧", contact: "王芳" });
  const typed = { ...opened, phone: "130", contact: "李工", tags: ["急件"] };
  const now = { ...opened, phone: "139", remark: "新", tags: ["老客户"] };
  expect(describeOthers(typed, opened, now, ["phone", "remark", "contact", "tags"])).toBe("电话 139；客户标签 老客户");
  expect(describeOthers(typed, opened, { ...now, phone: "130" }, ["phone"])).toBe("");
});
