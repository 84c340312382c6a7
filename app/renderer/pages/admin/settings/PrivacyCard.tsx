import { useState } from "react";
import { useOwnPassword } from "../../../parts/useOwnPassword";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { Field } from "../../../ui/Field";
import {
  clearPrivacyPin,
  hasPrivacyPin,
  isPrivacyEnabled,
  setPrivacyEnabled,
  setPrivacyPin,
} from "../../../ui/privacy";
import { Switch } from "../../../ui/Switch";
import { typedDigits } from "../../../ui/typedDigits";

const PIN_LENGTH = 6;

/** Whether profits are covered on this computer, and what uncovers them. */
export function PrivacyCard() {
  const app = useApp();
  const { toast } = app;
  const [isCovered, setCovered] = useState(isPrivacyEnabled);
  const [hasPin, setHasPin] = useState(hasPrivacyPin);
  const [pin, setPin] = useState("");
  const { isSaving, save } = useSaving();
  const { askFirst, question } = useOwnPassword("已设置查看密码：更改或取消前，请输入登录密码确认是你本人。");
  const guard = (act: () => void) => (hasPin ? askFirst(() => goOn(act)) : act());

  const cover = (isOn: boolean) => {
    setPrivacyEnabled(isOn);
    setCovered(isOn);
  };

  const savePin = () =>
    save(async () => {
      const result = await setPrivacyPin(pin);
      if (!result.ok) throw new Error(result.error || "保存失败");
      setHasPin(true);
      setPin("");
      toast("查看密码已保存");
    });

  const clearPin = () => {
    clearPrivacyPin();
    setHasPin(false);
    setPin("");
    toast("已清除查看密码，之后点击即可显示 10 秒", "info");
  };

  /** In the offline ledger, whose owner is known by name alone, anybody of the shop can sign in here. */
  const goOn = (act: () => void) => (app.isOwner ? act() : toast("只有店主可以更改或取消查看密码", "error"));

  return (
    <Card icon="eye" title="隐私保护" note="本机设置">
      <div className="settings">
        <Switch
          label="利润金额默认遮罩"
          hint="报表、首页、单据、货品与报价里的毛利/净利润默认显示 ••••；点击后才显示"
          checked={isCovered}
          onChange={(isOn) => (isOn ? cover(true) : guard(() => cover(false)))}
        />
        {isCovered && (
          <Field
            label={`查看密码（${hasPin ? "已设置" : "未设置"}）`}
            hint="设置 6 位数字后，点击利润数字需要先输密码，验证通过显示 5 分钟；不设置则点击显示 10 秒"
          >
            <input
              className="input"
              aria-label="查看密码"
              inputMode="numeric"
              autoComplete="off"
              placeholder={hasPin ? "输入新密码可修改" : "6 位数字"}
              value={pin}
              onChange={({ target }) => setPin(typedDigits(target.value, PIN_LENGTH))}
            />
            <Button icon="save" disabled={pin.length !== PIN_LENGTH || isSaving} onClick={() => guard(savePin)}>
              保存查看密码
            </Button>
            {hasPin && (
              <Button disabled={isSaving} onClick={() => guard(clearPin)}>
                清除密码
              </Button>
            )}
          </Field>
        )}
      </div>
      <p className="note">
        密码只存这台电脑的哈希，不跟店铺同步；切页、最小化或窗口失焦会立即恢复遮罩。
        员工账号即使被授予「毛利与净利润」权限，也只能看到遮罩，不能解锁。
      </p>
      {question}
    </Card>
  );
}
