import { useState } from "react";
import type { ShopEntry } from "../../cloud/incomingAccounts";
import { lastUsername } from "../../local/localSession";
import { useApp } from "../../state/useApp";

interface SignIn {
  account: string;
  password: string;
  error: string;
  /** Why the service does not let this computer in yet: a code that begins with "device_", or the empty text. */
  deviceCode: string;
  busy: boolean;
  /** The shops to choose from, when the account belongs to several. */
  shops: readonly ShopEntry[];
}

/** What the sign-in form holds and does; it outlives the form while another view is shown. */
export function useSignIn() {
  const { login, mode } = useApp();
  const [signIn, setSignIn] = useState<SignIn>({
    account: mode === "local" ? lastUsername() : "",
    password: "",
    error: "",
    deviceCode: "",
    busy: false,
    shops: [],
  });
  const patch = (change: Partial<SignIn>) => setSignIn((current) => ({ ...current, ...change }));

  /** Tells whether a wrong account or password may be the reason when it fails. */
  const submit = async (shopId?: string): Promise<{ retype: boolean }> => {
    patch({ busy: true, error: "", deviceCode: "" });
    const result = await login(signIn.account, signIn.password, shopId);
    if (result.ok) {
      patch({ busy: false });
      return { retype: false };
    }
    const { message = "", code = "", shops = [] } = result;
    if (shops.length > 0 && !shopId) {
      patch({ busy: false, shops });
      return { retype: false };
    }
    const deviceCode = code.startsWith("device_") ? code : "";
    patch({ busy: false, shops: [], error: message || "登录失败", deviceCode });
    return { retype: !deviceCode };
  };

  return { ...signIn, patch, submit };
}

export type SignInState = ReturnType<typeof useSignIn>;
