import { Component, type ErrorInfo, type ReactNode } from "react";
import { reportErrorMessage } from "../cloud/errorReports";
import { messageOr } from "../core/basics/texts";
import { APP_VERSION } from "../core/edition";
import "./root.css";
import { Button } from "../ui/Button";

interface ErrorBoundaryProps {
  /** The window does as well without this view. */
  isExtra?: boolean;
  children: ReactNode;
}

/** Shows what went wrong in place of a view that failed to render, until the window reloads. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { message: string }> {
  override state = { message: "" };

  static getDerivedStateFromError = (error: unknown) => ({ message: messageOr(error, "未知错误") });

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error("[ErrorBoundary]", error, componentStack);
    reportErrorMessage(`渲染错误：${messageOr(error, "未知错误")}`);
  }

  override render() {
    const { message } = this.state;
    if (!message) return this.props.children;
    if (this.props.isExtra) return null;
    return (
      <div className="recovery-screen" role="alert">
        <h1>这个页面出错了</h1>
        <p>错误信息已自动记录（含版本与页面），可以直接把下面这句话告诉客服：</p>
        <code>{message}</code>
        <p>版本 {APP_VERSION} · 其它页面与本机账目不受影响</p>
        <Button kind="primary" onClick={() => location.reload()}>
          重新加载
        </Button>
      </div>
    );
  }
}
