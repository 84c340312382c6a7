// Runs behind the bridge script in a window on the screen. Its closing button asks no host, so the page refuses
// to go and has the host asked instead.
let moving = false;
navigation.addEventListener("navigate", () => {
  moving = true;
  setTimeout(() => {
    moving = false;
  }, 500);
});

let hostCloses = false;
window.addEventListener("host:message", ({ detail: { channel, values } }) => {
  if (channel === "runtime:closing") [hostCloses] = values;
});

window.addEventListener("beforeunload", (event) => {
  // By now the host knows what the page says to that.
  if (hostCloses && event.isTrusted) event.stopImmediatePropagation();
  if (moving || hostCloses) return;
  callHost("pressCloseButton");
  event.preventDefault();
  event.returnValue = "";
});

// The keys that reload a page would pass for the closing button.
window.addEventListener("keydown", (event) => {
  if (event.key !== "F5" && !(event.ctrlKey && event.key === "r")) return;
  event.preventDefault();
  location.reload();
});
