import { useState } from "react";
import { useApp } from "../../state/useApp";
import { AddressPicker } from "../../ui/address/AddressPicker";
import { EMPTY_ADDRESS_VALUE, INITIAL_ADDRESS_CHECK } from "../../ui/address/address";
import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import { FormModal } from "../../ui/FormModal";
import { TextField } from "../../ui/TextField";

interface NewShopDialogProps {
  /** Does what ends the present page, after asking about an unsaved order. */
  leaveFor: (action: () => void) => void;
  onClose: () => void;
}

/** Opens a further shop of the owner and goes there. */
export function NewShopDialog({ leaveFor, onClose }: NewShopDialogProps) {
  const { openShop, toast } = useApp();
  const [shopName, setShopName] = useState("");
  const [branchName, setBranchName] = useState("");
  const [address, setAddress] = useState(EMPTY_ADDRESS_VALUE);
  const [check, setCheck] = useState(INITIAL_ADDRESS_CHECK);
  const [isOpening, setOpening] = useState(false);

  const close = () => {
    if (!isOpening) onClose();
  };

  const open = async () => {
    setOpening(true);
    const result = await openShop({ shopName, address: check.text, branchName });
    setOpening(false);
    if (!result.ok) toast(result.message || "开通新店失败", "error");
    // A shop that exists must not be opened a second time, even if it could not be entered yet.
    if (result.ok || result.created) onClose();
  };

  const submit = () => {
    if (!shopName.trim()) toast("请填写店铺名称", "error");
    else if (!check.valid) toast(check.error || "请填写门店地址", "error");
    else leaveFor(open);
  };

  const footer = (
    <>
      <Button disabled={isOpening} onClick={close}>
        取消
      </Button>
      <Button kind="primary" disabled={isOpening} onClick={submit}>
        {isOpening ? "开通中…" : "开通并进入"}
      </Button>
    </>
  );
  return (
    <FormModal title="再开一家店" onClose={close} footer={footer}>
      <div className="stack">
        <TextField label="店铺名称" placeholder="如：Corvane快印（高新店）" value={shopName} onChange={setShopName} />
        <TextField label="分店名（可选）" placeholder="如：高新店" value={branchName} onChange={setBranchName} />
        <Field label="门店地址" hint="必填：先选省 / 市 / 区，再填街道与门牌号">
          <AddressPicker
            value={address}
            disabled={isOpening}
            onChange={(edited, checked) => {
              setAddress(edited);
              setCheck(checked);
            }}
          />
        </Field>
      </div>
    </FormModal>
  );
}
