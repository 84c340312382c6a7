import { useEffect, useRef, useState } from "react";
import { PASSWORD_PLACE, type PageRoute } from "../../../parts/navigation";
import { useOwnPassword } from "../../../parts/useOwnPassword";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { Field } from "../../../ui/Field";
import { OwnerCodeField, useOwnerCode } from "../ownerCode";
import { newPasswordFault } from "../passwords";

/** Everybody changes their own password here. The warning about the first one leads straight to the boxes. */
export function PasswordCard({ route }: { route: PageRoute }) {
  const app = useApp();
  const { currentUser, isOwner, mode, localDefaultPwd, changePassword, toast } = app;
  const [password, setPassword] = useState("");
  const [repeat, setRepeat] = useState("");
  const ownerCode = useOwnerCode();
  const { isSaving, save } = useSaving();
  const needsCode = mode === "cloud" && isOwner;
  const { askFirst, question } = useOwnPassword("修改登录密码前，请输入现在的密码确认是你本人。");

  const box = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (route.id !== PASSWORD_PLACE) return;
    box.current?.scrollIntoView({ block: "center" });
    box.current?.focus({ preventScroll: true });
  }, [route]);

  const submit = () => {
    const code = ownerCode.code.trim();
    const fault =
      newPasswordFault(password, repeat) || (needsCode && !code && "店主修改密码需要手机验证码，请先获取并填写");
    if (fault) return toast(fault, "error");
    // The sign-in page shows the first password to everybody.
    if (needsCode || localDefaultPwd) change(code);
    else askFirst(change);
  };

  const change = async (code?: string) => {
    const isChanged = await save(
      async () => app.currentUser && changePassword(app.currentUser.id, password, code),
      (message) => `修改失败：${message}`,
    );
    if (!isChanged) return;
    setPassword("");
    setRepeat("");
    ownerCode.setCode("");
    toast("登录密码已修改");
  };

  return (
    <Card icon="lock" title="账号安全" note={`当前登录：${currentUser?.username}（${currentUser?.name}）`}>
      <form
        onSubmit={(event) => {
          event.preventDefault();
          submit();
        }}
      >
        <div className="settings">
          <Field label="新密码">
            <input
              ref={box}
              className="input"
              type="password"
              autoComplete="new-password"
              placeholder="至少 8 位"
              value={password}
              onChange={({ target }) => setPassword(target.value)}
            />
          </Field>
          <Field label="确认新密码">
            <input
              className="input"
              type="password"
              autoComplete="new-password"
              value={repeat}
              onChange={({ target }) => setRepeat(target.value)}
            />
          </Field>
          {needsCode && (
            <OwnerCodeField
              ownerCode={ownerCode}
              hint={`店主修改密码需短信校验，防止他人在无人看管的电脑上私自改密（发到绑定手机${describePhone(currentUser?.phone)}）`}
            />
          )}
        </div>
        <div className="save-bar">
          <Button type="submit" icon="lock" disabled={isSaving}>
            修改我的登录密码
          </Button>
        </div>
      </form>
      {question}
    </Card>
  );
}

function describePhone(phone = ""): string {
  if (!phone) return "，当前账号未绑定手机";
  return ` ${phone.length < 7 ? phone : `${phone.slice(0, 3)}****${phone.slice(-4)}`}`;
}
