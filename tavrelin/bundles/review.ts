export default import.meta.glob(
  ['./{routes,controllers,templates}/review.{ts,gts}', './{routes,controllers,templates}/review/**/*.{ts,gts}', '!**/*.test.*'],
  { eager: true, base: '../' },
);
