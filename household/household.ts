import { Broker } from './broker';
import { createCertificate } from './certificates';
import { type Cloud, createCloud, password } from './cloud';
import { Home } from './home';
import { alderHouse } from './homes/alder';
import { liveAtAlderHouse } from './homes/alder-life';
import { lakeCabin } from './homes/cabin';
import { filledUp } from './homes/filled-up';
import type { HomeData } from './homes/records';
import { createHub, type Hub } from './hub';
import { Tickets } from './logins';
import { mapName, mapTiles, serveMap } from './map-tiles';
import { Names, tellNames } from './names';
import { servePicture } from './web';

const cloudName = 'cloud.vuro.test';

/** One home with its hub and, if it has one, its broker. */
interface SimulatedHome extends Hub {
  readonly broker: Broker;
}

export interface Household {
  /** Tells where every name is found, at `/names`. */
  readonly address: string;
  /** To be trusted beside the usual roots, as PEM. */
  readonly rootCertificate: string;
  readonly cloudEndpoint: string;
  readonly mapTiles: string;
  readonly signIn: { readonly email: string; readonly password: string };
  readonly names: Names;
  readonly cloud: Cloud;
  readonly alder: SimulatedHome;
  readonly cabin: SimulatedHome;
  /** Everything that was made to fail works again. */
  reset(): void;
  close(): Promise<void>;
}

/**
 * The world outside the app: a cloud service and two homes, on free ports of this computer. With `lives` things happen
 * in the homes by themselves; without it only what is asked for. The first home has at least as many `components`.
 */
export async function startHousehold({ lives = false, components = 0 } = {}): Promise<Household> {
  const now = Date.now() / 1000;
  const data = [filledUp(alderHouse(now), components), lakeCabin(now)];
  const hubNames = (home: HomeData) => [home.localAddress, home.remoteAddress].filter((name) => name !== null);
  const certificate = await createCertificate([cloudName, 'pictures.test', mapName, ...data.flatMap(hubNames)]);
  const names = new Names(certificate, await createCertificate(['stranger.test']));
  const tickets = new Tickets();

  const simulated = data.map((home): SimulatedHome => {
    const hub = createHub(new Home(home), cloudName, tickets);
    return { ...hub, broker: new Broker(hub) };
  });
  const homes = simulated.map(({ home }) => home);
  const cloud = createCloud(cloudName, () => homes, tickets);

  await names.add(cloudName, cloud.serve);
  await names.add('pictures.test', servePicture);
  await names.add(mapName, serveMap);
  for (const { broker, serve, home } of simulated) {
    await broker.listen();
    for (const name of hubNames(home.data)) await names.add(name, serve, home.usesMqtt ? broker.upgrade : undefined);
  }
  const table = await tellNames(names);
  const [alder, cabin] = simulated as [SimulatedHome, SimulatedHome];
  if (lives) {
    for (const home of homes) home.live();
    liveAtAlderHouse(alder.home);
  }

  return {
    address: table.address,
    rootCertificate: certificate.cert,
    cloudEndpoint: `https://${cloudName}`,
    mapTiles,
    signIn: { email: 'mira@alder.test', password },
    names,
    cloud,
    alder,
    cabin,
    reset() {
      names.reset();
      for (const { broker } of simulated) broker.reset();
    },
    async close() {
      for (const home of homes) home.close();
      await Promise.all(simulated.map(({ broker }) => broker.close()));
      await names.close();
      await table.close();
    },
  };
}
