/* Inside the support chat's frame: loads the messenger and passes the page's commands on. */
const { messenger } = document.currentScript.dataset;
const queue = (...args) => queue.q.push(args);
queue.q = [];
window.Intercom = queue; // the messenger takes the queued commands over
window.addEventListener('message', ({ source, data }) => {
  if (source === parent && Array.isArray(data)) window.Intercom(...data);
});
window.Intercom('onShow', () => parent.postMessage('open', '*'));
window.Intercom('onHide', () => parent.postMessage('closed', '*'));
document.head.append(Object.assign(document.createElement('script'), { src: messenger, async: true }));
parent.postMessage('ready', '*');
