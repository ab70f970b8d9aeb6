export interface Wifi {
  /** The names of the networks around. One with several senders is named once for each. */
  networks(): Promise<readonly string[]>;
}
