/** Comes with its own content; until then the page is an empty frame. */
export function NotificationScreen() {
  return <div class="empty-page" />;
}
