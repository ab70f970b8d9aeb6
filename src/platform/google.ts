export interface GoogleSignIn {
  /** Lets the user choose his account. The answer authorises requests in his name; none when he has not agreed. */
  authorize(): Promise<Readonly<Record<string, string>> | undefined>;
}
