import { useEffect, useState } from "react";
import { type LoginSession, listLoginSessions, revokeLoginSession } from "../../../cloud/serverOperations";
import { formatServiceTime } from "../../../core/basics/dates";
import { messageOf } from "../../../core/basics/texts";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";

const nameOf = ({ deviceLabel, sessionId }: LoginSession) => deviceLabel || `设备 ${sessionId.slice(0, 8)}`;

/** Where the user's own account is signed in. */
export function SignInsCard() {
  const { isBusy, error, sessions, refresh, end } = useSignIns();
  const [ended, setEnded] = useState<LoginSession>();

  const refreshButton = (
    <Button small disabled={isBusy} onClick={refresh}>
      {isBusy ? "刷新中…" : "刷新"}
    </Button>
  );
  return (
    <Card list icon="user" title="登录设备" actions={refreshButton}>
      {error && (
        <p className="card-part bad" role="alert">
          {error}
        </p>
      )}
      {sessions.length === 0 ? (
        <p className="card-part muted">{isBusy ? "正在读取登录设备…" : "没有可显示的登录设备。"}</p>
      ) : (
        <div className="table-wrap">
          <table className="data one-line">
            <thead>
              <tr>
                <th>设备</th>
                <th style={{ width: "14rem" }}>登录时间</th>
                <th style={{ width: "14rem" }}>最近活跃</th>
                <th className="row-actions" style={{ width: "6rem" }} aria-label="操作" />
              </tr>
            </thead>
            <tbody>
              {sessions.map((session) => (
                <tr key={session.sessionId}>
                  <td>
                    {nameOf(session)}
                    {session.current && <span className="muted">（当前设备）</span>}
                  </td>
                  <td>{formatServiceTime(session.createdAt)}</td>
                  <td>{formatServiceTime(session.lastSeenAt)}</td>
                  <td className="row-actions">
                    {session.current ? (
                      <span className="muted">本机</span>
                    ) : (
                      <div>
                        <Button disabled={isBusy} onClick={() => setEnded(session)}>
                          退出
                        </Button>
                      </div>
                    )}
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
      <p className="card-part note">
        退出后这台设备上的登录会立即失效，需要重新输入账号密码；当前设备请直接「退出登录」。
      </p>
      {ended && (
        <ConfirmDialog
          danger
          title="退出该设备"
          message={
            <>
              即将退出 <b>{nameOf(ended)}</b>。<br />
              退出后这台设备上的登录会立即失效，需要重新输入账号密码。
            </>
          }
          confirmText="退出该设备"
          onCancel={() => setEnded(undefined)}
          onConfirm={() => {
            setEnded(undefined);
            end(ended);
          }}
        />
      )}
    </Card>
  );
}

function useSignIns() {
  const { toast } = useApp();
  const [sessions, setSessions] = useState<readonly LoginSession[]>([]);
  const [isBusy, setBusy] = useState(true);
  const [error, setError] = useState("");

  useEffect(() => {
    let isShown = true;
    listLoginSessions()
      .then((answer) => isShown && setSessions(answer.sessions))
      .catch(() => {})
      .finally(() => isShown && setBusy(false));
    return () => {
      isShown = false;
    };
  }, []);

  const refresh = async () => {
    setBusy(true);
    try {
      setSessions((await listLoginSessions()).sessions);
      setError("");
    } catch (failure) {
      setError(messageOf(failure) || "读取失败，请稍后再试");
    }
    setBusy(false);
  };

  const end = async ({ sessionId, deviceLabel }: LoginSession) => {
    setBusy(true);
    try {
      await revokeLoginSession(sessionId);
      setSessions((all) => all.filter((session) => session.sessionId !== sessionId));
      toast(`已退出「${deviceLabel || "该设备"}」，这台设备需要重新登录`);
    } catch (failure) {
      toast(`退出失败：${messageOf(failure)}`, "error");
    }
    setBusy(false);
  };

  return { sessions, isBusy, error, refresh, end };
}
