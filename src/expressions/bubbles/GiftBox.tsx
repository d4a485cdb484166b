/** A closed gift. The lid is a group of its own, so that it can move. */
export function GiftBox() {
  // Later shapes cover earlier ones, so the order matters: shadow, both sides of the box, their
  // ribbons, the lid with its bow, and last the sparkles. The lid reaches from 28 to 172 and the
  // box from 36 to 164, so it overhangs by 8 units on either side and hides the upper edge. The
  // drawing is hidden from screen readers, as the button around it in ExpressionMessage already
  // says what it is.
  return (
    <svg className="gift-box" viewBox="0 0 200 200" aria-hidden="true">
      <ellipse cx="100" cy="178" rx="66" ry="10" fill="#1c1233" opacity=".2" />
      <path d="M36 92l64 26v60l-58-25a6 6 0 0 1-4-5z" fill="#7a4be0" />
      <path d="M164 92l-64 26v60l58-25a6 6 0 0 0 4-5z" fill="#5d34b8" />
      <path d="M58 101l18 7v60l-17-7.5z" fill="#ffca4f" />
      <path d="M142 101l-18 7v60l17-7.5z" fill="#eda526" />
      <g className="gift-lid">
        <path d="M28 76l72 29v20L31 96a5 5 0 0 1-3-5z" fill="#9a73f2" />
        <path d="M172 76l-72 29v20l69-29a5 5 0 0 0 3-5z" fill="#7d52dc" />
        <path d="M100 47l72 29-72 29-72-29z" fill="#b799ff" />
        <path d="M53 86l20 8v20l-20-8zM52 86l72-29 20 8-71 29z" fill="#ffd466" />
        <path d="M147 86l-20 8v20l20-8zM148 86L76 57l-20 8 71 29z" fill="#ffc23d" />
        <path
          d="M98 72C84 74 58 66 60 49c2-15 30-10 38 21zM102 72c14 2 40-6 38-23-2-15-30-10-38 21z"
          fill="#ffdf80"
        />
        <path
          d="M97 69c-8-4-25-9-25-17 1-7 17-3 25 17zM103 69c8-4 25-9 25-17-1-7-17-3-25 17z"
          fill="#e59a1c"
        />
        <ellipse cx="100" cy="71" rx="10" ry="8" fill="#ffeaa6" />
      </g>
      <path
        d="M24 40c1 8 3 10 11 11-8 1-10 3-11 11-1-8-3-10-11-11 8-1 10-3 11-11zM178 28c1 6 2 7 8 8-6 1-7 2-8 8-1-6-2-7-8-8 6-1 7-2 8-8zM182 128c1 5 2 6 7 7-5 1-6 2-7 7-1-5-2-6-7-7 5-1 6-2 7-7z"
        fill="#ffd866"
      />
    </svg>
  );
}
