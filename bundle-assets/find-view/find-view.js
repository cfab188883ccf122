/** The find bar's page. It knows nothing but its own bridge. */
/* global FindBarBridge */

const input = document.getElementById('find-input');
const counts = document.getElementById('counts-box');
const steps = [document.getElementById('find-prev'), document.getElementById('find-next')];
const close = document.getElementById('find-close');

function onInput() {
  FindBarBridge.onInput(input.value);
  if (!input.value) counts.textContent = '';
  for (const button of steps) button.disabled = !input.value;
}

input.addEventListener('input', onInput);
document.addEventListener('keydown', (event) => {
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
    input.select();
  },
  (index, count) => {
    counts.textContent = `${index}/${count}`;
    for (const button of steps) button.disabled = !count;
  },
);
