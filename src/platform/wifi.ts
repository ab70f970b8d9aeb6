export interface WifiNetwork {
  readonly name: string;
  /** The phone's own in this network, such as `192.168.1.20`. */
  readonly address: string;
}

export interface Wifi {
  /** The names of the networks around. One with several senders is named once for each. */
  networks(): Promise<readonly string[]>;
  /**
   * The network that the phone has joined. It tells that only to whom it tells its place: the user is asked, if he
   * hasn't agreed yet, and while its location service is off the network is `hidden`.
   */
  joined(): Promise<WifiNetwork | 'none' | 'hidden'>;
  /** Leads the user to where he can join one. */
  openSettings(): Promise<void>;
}
