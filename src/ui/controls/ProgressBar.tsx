import './progressBar.css';
import type { ComponentProps } from 'react';

/** How far something is. In `--filled` its surroundings may give it another color than the accent. */
export const ProgressBar = (props: Omit<ComponentProps<'progress'>, 'className'>) => (
  <progress {...props} className="progress-bar" />
);
