import { Component, type ErrorInfo, type ReactNode } from "react";
import { reportErrorMessage } from "../../../cloud/errorReports";
import { messageOr } from "../../../core/basics/texts";

/** Keeps a message that cannot be drawn to itself: the conversation and the page behind it go on. */
export class MessageBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error("[assistant]", error, componentStack);
    reportErrorMessage(`助手消息渲染错误：${messageOr(error, "未知错误")}`);
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <p className="slip-note" role="alert">
        这条消息显示不出来，可以重新问一次；账目不受影响。
      </p>
    );
  }
}
