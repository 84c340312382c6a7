// Runs in the page in front of the program's bridge script and in one scope with it, as the desktop
// runtime's sandbox does: here are the two modules that such a script may ask for.
const callHost = window.callHost;
delete window.callHost;

const listeners = new Map();
window.addEventListener("host:message", ({ detail: { channel, values } }) => {
  for (const listener of listeners.get(channel) ?? []) listener({}, ...values);
});

// biome-ignore lint/correctness/noUnusedVariables: the bridge script calls it.
const require = () => ({
  contextBridge: {
    exposeInMainWorld: (name, api) => Object.defineProperty(window, name, { value: api }),
  },
  ipcRenderer: {
    invoke: (channel, ...values) => callHost("invoke", channel, ...values),
    on: (channel, listener) => listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    removeListener: (channel, listener) =>
      listeners.set(
        channel,
        (listeners.get(channel) ?? []).filter((other) => other !== listener),
      ),
  },
});

// A page gets no window of its own: the host hears of the address, and the page gets nothing back.
window.open = (address) => {
  callHost("openWindow", new URL(address ?? "about:blank", location.href).href);
  return null;
};
// Closing itself is the same as the closing button: the host may refuse.
window.close = () => void callHost("closeWindow");
window.addEventListener("click", (event) => {
  const link = event.target instanceof Element && event.target.closest("a[target=_blank]");
  if (!link || event.defaultPrevented) return;
  event.preventDefault();
  window.open(link.href);
});
