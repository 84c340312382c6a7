/*
 * Shows one of three forms, for signing in, resetting a password or registering a shop, beside a
 * mascot panel. The sign-in state lives here and not in its form, so the account typed outlasts a
 * change of view. The other two forms come back through returnToLogin, which can fill in the
 * account first.
 */
import { useState } from "react";
import { APP_VERSION } from "../../core/edition";
import { LOGIN_LOGO_IMAGE } from "../../ui/illustrations/loginLogo";
import { MascotPanel } from "../../ui/illustrations/MascotPanel";
import "./login.css";
import { PasswordResetForm } from "./PasswordResetForm";
import { RegisterShopForm } from "./RegisterShopForm";
import { ReleaseNotesDialog } from "./ReleaseNotesDialog";
import { SignInForm } from "./SignInForm";
import { useShopSign } from "./useShopSign";
import { useSignIn } from "./useSignIn";

/** The first screen of whoever is not signed in. */
export function LoginPage() {
  const shopName = useShopSign();
  const signIn = useSignIn();
  const [view, setView] = useState<"login" | "forgot" | "register">("login");
  // Follows focus events, which React passes up from the fields to the outer div. The selector
  // there tests the end of the autocomplete value: "current-password" and "new-password" match,
  // "username" does not.
  const [isPasswordFocused, setPasswordFocused] = useState(false);

  /** To the sign-in form; with an account, only its password is left to type. */
  const returnToLogin = (account?: string, error = "") => {
    // Without an account the sign-in state stays as it was, as when somebody simply goes back from
    // registration. The reset form's way back falls back to signIn.account, so it clears the
    // password and the old error even if nothing was reset.
    if (account !== undefined) signIn.patch({ account, password: "", error, deviceCode: "" });
    setView("login");
  };

  return (
    <div
      className="login"
      onFocus={({ target }) => setPasswordFocused(target.matches("[autocomplete$=password]"))}
      onBlur={() => setPasswordFocused(false)}
    >
      <header className="login-bar">
        <img src={LOGIN_LOGO_IMAGE} alt="" />
        <strong>Corvane</strong>
        <span>图文快印店 · 经营管理软件</span>
        <span>{shopName}</span>
      </header>
      <main>
        <div className="login-view">
          {view === "login" && (
            <SignInForm signIn={signIn} onForgot={() => setView("forgot")} onRegister={() => setView("register")} />
          )}
          {view === "forgot" && (
            <PasswordResetForm
              initialAccount={signIn.account}
              onBack={(account = signIn.account) => returnToLogin(account)}
            />
          )}
          {view === "register" && <RegisterShopForm onBack={returnToLogin} />}
        </div>
        <Foot />
      </main>
      <aside>
        <MascotPanel shy={isPasswordFocused} />
      </aside>
    </div>
  );
}

/**
 * Keeps its own open state, so opening the notes renders only the footer again.
 */
function Foot() {
  const [isNotesOpen, setNotesOpen] = useState(false);
  return (
    <footer>
      <span>Corvane 团队出品</span>
      <span>版本 v{APP_VERSION}</span>
      <span>为 Windows 桌面（Win 7 / 10 / 11）设计</span>
      <button type="button" className="link" onClick={() => setNotesOpen(true)}>
        更新内容
      </button>
      {isNotesOpen && <ReleaseNotesDialog onClose={() => setNotesOpen(false)} />}
    </footer>
  );
}
