import { Component, createRef, type ReactNode, type RefObject } from 'react';

interface KeptPlaceProps {
  scroller: RefObject<HTMLElement | null>;
  children: ReactNode;
}

interface SeenStory {
  id: string;
  top: number;
  /** How much of it can be seen, in pixels. */
  height: number;
}

/**
 * Holds the story under the reader's eyes where it is, whatever happens to the list around it. Some browsers do nothing
 * of the kind, and none does when the story itself changes its place in the list.
 */
export class KeptPlace extends Component<KeptPlaceProps> {
  private readonly list = createRef<HTMLDivElement>();

  // What is on the screen can be asked for only here: a moment later the page has changed.
  override getSnapshotBeforeUpdate(): SeenStory[] | null {
    const list = this.list.current;
    const view = this.props.scroller.current?.getBoundingClientRect();
    // Whoever sees its beginning is shown what is new there.
    if (!list || !view || list.getBoundingClientRect().top >= view.top) return null;
    const seen = [...list.children].flatMap((card) => {
      const { top, bottom } = card.getBoundingClientRect();
      const height = Math.min(bottom, view.bottom) - Math.max(top, view.top);
      const id = (card as HTMLElement).dataset.story;
      return id === undefined || height <= 0 ? [] : [{ id, top, height }];
    });
    return seen.sort((a, b) => b.height - a.height);
  }

  override componentDidUpdate(_props: unknown, _state: unknown, seen: SeenStory[] | null): void {
    const scroller = this.props.scroller.current;
    for (const { id, top } of seen ?? []) {
      const card = this.list.current?.querySelector(`[data-story="${CSS.escape(id)}"]`);
      if (!card || !scroller) continue;
      const moved = card.getBoundingClientRect().top - top;
      // Writing the position would end a movement that is under way.
      if (Math.abs(moved) > 0.5) scroller.scrollTop += moved;
      return;
    }
  }

  override render() {
    return (
      <div ref={this.list} className="feed-list">
        {this.props.children}
      </div>
    );
  }
}
