/** Comes with its own content; until then the page is an empty frame. */
export function HomeScreenView() {
  return <div class="empty-page" />;
}
