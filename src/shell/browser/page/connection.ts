import { BRIDGE_PATH, createPeer, type HostCalls, KEY_FRAGMENT, type PageCalls, REPLACED } from "../protocol.ts";

const STORED_KEY = "host.key";

/** Moves the launch's key out of the address into the tab's storage, where a reload finds it. */
function takeKey(): string | null {
  const given = location.hash.startsWith(KEY_FRAGMENT) ? location.hash.slice(KEY_FRAGMENT.length) : null;
  if (given) history.replaceState(null, "", location.pathname + location.search);
  const key = given ?? sessionStorage.getItem(STORED_KEY);
  if (key) sessionStorage.setItem(STORED_KEY, key);
  return key;
}

export function connect(pageCalls: PageCalls, onLost: (replaced: boolean) => void) {
  let key = takeKey();
  // The page may have emptied its storage meanwhile.
  addEventListener("pagehide", () => key && sessionStorage.setItem(STORED_KEY, key));
  // A later launch's address differs only in its fragment, which by itself loads nothing.
  addEventListener("popstate", () => {
    if (!location.hash.startsWith(KEY_FRAGMENT)) return;
    key = takeKey();
    location.reload();
  });

  const socket = new WebSocket(`ws://${location.host}${BRIDGE_PATH}`, key ? [key] : []);
  const early: string[] = [];
  const host = createPeer<HostCalls>(pageCalls, (text) => {
    if (socket.readyState === WebSocket.CONNECTING) early.push(text);
    else socket.send(text);
  });
  socket.onopen = () => {
    for (const text of early.splice(0)) socket.send(text);
  };
  socket.onmessage = ({ data }) => host.receive(data);
  socket.onclose = ({ code }) => {
    host.close("The program is not running");
    onLost(code === REPLACED);
  };
  return host;
}
