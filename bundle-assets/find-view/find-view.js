/** The find bar's page. It knows nothing but its own bridge. */
/* global FindBarBridge */

const input = document.getElementById('find-input');
const counts = document.getElementById('counts-box');
const steps = [document.getElementById('find-prev'), document.getElementById('find-next')];
const close = document.getElementById('find-close');

/** Since the bar was opened. The message that opens it comes after the focus: what is typed between them must stay. */
let isTyped = false;
addEventListener('focus', () => {
  isTyped = false;
  input.focus();
  input.select();
});

function onInput() {
  isTyped = true;
  FindBarBridge.onInput(input.value);
  if (!input.value) counts.textContent = '';
  for (const button of steps) button.disabled = !input.value;
}

input.addEventListener('input', onInput);
document.addEventListener('keydown', (event) => {
  if (event.ctrlKey || event.metaKey) isTyped = false; // it may open the bar again
  if (event.key === 'Escape') FindBarBridge.close();
  else if (event.key === 'Enter' && event.target === input) FindBarBridge.next();
});
for (const [button, act] of [
  [steps[0], 'prev'],
  [steps[1], 'next'],
  [close, 'close'],
]) {
  button.addEventListener('mousedown', (event) => event.preventDefault()); // the input keeps the focus
  button.addEventListener('click', () => FindBarBridge[act]());
}

FindBarBridge.init(
  (text) => {
    if (text) {
      input.value = text;
      onInput();
    }
    input.focus();
    if (text || !isTyped) input.select();
  },
  (index, count) => {
    counts.textContent = `${index}/${count}`;
    for (const button of steps) button.disabled = !count;
  },
);
