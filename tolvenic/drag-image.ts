/** Shows a text beside the pointer while something is dragged. */
export function dragImage(event: DragEvent, text: string): void {
  const image = document.createElement('div');
  image.className = 'zq-drag-image';
  image.textContent = text;
  document.body.append(image);
  event.dataTransfer!.setDragImage(image, -12, -8);
  setTimeout(() => image.remove()); // the browser has taken its picture
}
