/*
 * Puts amounts for the owner, for staff and for someone without permission side by side, with a
 * button that sets or clears the viewing password.
 */
import { useState } from "react";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { clearPrivacyPin, hasPrivacyPin, setPrivacyPin } from "../../privacy";
import { OwnerContext, SensitiveValue } from "../../SensitiveValue";

export const title = "仅店主可见的金额";

export function Section() {
  // The function itself is passed, so React calls it once, for the first render.
  const [locked, setLocked] = useState(hasPrivacyPin);
  const togglePassword = async () => {
    if (locked) clearPrivacyPin();
    else await setPrivacyPin("246810");
    // Asked again after the awaited call, so that the button's text follows what is really stored.
    setLocked(hasPrivacyPin());
  };
  return (
    <Card>
      <div className="row">
        <OwnerContext value={true}>
          <span>店主</span>
          <SensitiveValue value={1280.5} />
          <SensitiveValue value={35.25} kind="percent" digits={1} />
        </OwnerContext>
        <span>员工</span>
        <SensitiveValue value={1280.5} />
        <span>无权限</span>
        <SensitiveValue value={1280.5} allowed={false} />
        <Button onClick={togglePassword}>{locked ? "清除查看密码" : "查看密码设为 246810"}</Button>
      </div>
    </Card>
  );
}
