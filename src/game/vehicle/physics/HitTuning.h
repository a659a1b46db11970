#pragma once

// How much each thing counts when a race car hits something (CarCollisionResolver). Speeds are in m/s, times in s; forces are for a
// mass of 1. How far traffic and smashed things fly is set for each car: CarCollisionResolver.h.
namespace KovraEngine {

// Between the two that meet: what is harder or softer counts as these.
constexpr float hardestHit = 50, softestHit = 5;

// Of a full boost, by a head-on crash: with traffic as into a wall.
constexpr float boostLostHeadOn = .33f;

// The player's car against traffic. One sees beforehand what a hit will cost, since there are only three kinds: where corners meet it
// is a brush; whoever drives on before one is shunted out of the way; whoever comes towards one, or is a lorry, stops the car. In a
// boost each costs as little as the milder one before it.
struct TrafficHit {
  float taken;                       // of the player's speed
  float loud, shake, sparks, sinks;  // how it sounds, looks and feels; the last as after a landing: 1 for the hardest
  // What the other one gets. Onwards it is slower than the player, or it would hang in the air beside him
  float onwards, aside, up, rolls;  // share of the player's speed; m/s; share of carCollisionVerticalSpeed; rad/s
};
struct TrafficHitTuning {
  TrafficHit brush{
      .taken = .02f, .loud = .25f, .shake = 10, .sparks = 150, .sinks = 0, .onwards = .9f, .aside = 7, .up = 0, .rolls = 0};
  TrafficHit shunt{
      .taken = .28f, .loud = .65f, .shake = 24, .sparks = 500, .sinks = .5f, .onwards = .65f, .aside = 11, .up = .45f, .rolls = 4};
  TrafficHit crash{
      .taken = .72f, .loud = 1, .shake = 35, .sparks = 900, .sinks = 1, .onwards = 0, .aside = 9, .up = .6f, .rolls = 8};
  float onwardsByOthers = .35f;  // at most: the player comes after them, and shall soon be past the wreck
  float thrown = 4;              // m/s that a crash gives the player's car, away from the other
  float corner = 1.2f;           // m: who is hit further off its middle is only brushed

  float soundPause = .25f, soundAgain = .1f;  // who is hit once more is heard less, and not at once
  float flips = .3f;                          // of what it turns over by as it slides sideways
  float spinKept = .8f;                       // share of how the player's car turned before
  // A muscle car hardly feels it
  float spinKeptByMuscle = .9f, keptByMuscularRival = .7f;

  // By how far the two come together in a frame of 1/60 s
  float frames = 60;
  float push = 1.65f, pushToo = 1.5f;  // back, at full speed; two factors, as the product is rounded after each
  float gearLoss = .5f, gearLossOfMuscle = .5f, steerLoss = .1f;
};

// The player's car against a rival. Targets are those that are to be taken down.
struct RivalHitTuning {
  float bounce = .1f, leastBounce = .1f;  // share of its speed; less, the more it is hit from the side
  float shakeSpeed = 25, shakeOfBig = 1.5f, sparks = 1.5f;

  // What the rival gets
  float knock = 10, knockSpeed = 60, knockByMuscle = 1.25f;  // m/s, in full at the second
  float gripLossOfTarget = 2, leastGripLossOfTarget = .25f;  // others lose as much as the hit is hard
  float push = 75, pushOfTarget = 300, pushAhead = 1.75f;    // towards a point so many m before its middle
  float leastTail = 7, tail = 13;                            // rad/s at which a target is turned
  float drivenOn = 8, heldUp = 5;                            // m/s: a push that a target shrugs off
  float askew = 2, aside = .8f, leastAside = .25f;           // its wheel: to the side on which it drives
  float asideOfRival = .5f, asideOfTarget = 1.25f;
  float leastFacing = -.25f, harmPerFacing = 1.25f;  // no harm to whoever comes from ahead; cosine to the player's way

  // What the player gets back
  float recoil = 1.5f, firstRecoil = 3, firstPause = .5f;  // the second from a target's first blow in a while
  float recoilOfBig = 3;                                   // on top of that
  float steerLoss = .25f;
  float keptByClassic = .33f, keptByMuscle = .66f, keptBySuper = .5f;  // of its speed before, where it hit a target

  // Each shove has a winner: a rival that is pushed for so long gives way, sooner before a boost. It is put wide, the player is through
  float holdsOut = .5f, pushInBoost = 4, pushPerTouch = .25f, forgets = 1;  // s; times as long; s; s without a touch
  float putWide = 9, tailOut = 2, slowed = .12f, through = 4;               // m/s; rad/s; share of its speed; m/s
  float beside = 1.6f, steered = .05f;  // m: whom one only has beside oneself one has to steer at

  // How both turn
  float turnedWhenFirm = 4, upright = .33f;
  float spinKept = .8f, spinKeptByRival = .92f;
};

// What flies off a wreck, and how the wreck itself does.
struct WreckTuning {
  float doorMass = .05f;
  float tumble = 100, roll = 250, flung = 5, flungUp = 2.5f;  // a car that crashed
  float away = 10, aside = 20, up = 5, tilt = 6;              // one that the player took down: m/s; degrees
  float turnsOver = 11, usually = 7;                          // rad/s at most: slowed down in its film, it would seem to hang there
  float falls = 12;  // m/s² on top of its weight, traffic too: nobody is to have a wreck hang in the air before him
};

// Whoever was slowed down by a wall, traffic or a rival feels that for a moment. Then the car pulls away as hard as from the start, once
// they have steered clear of walls, until it nearly has the speed that it would have by now without the hit.
struct ComebackTuning {
  float least = 20;                     // m/s; who was slower has lost little
  float seconds = 5.5f, stuns = .25f;   // how long that lasts; how late it begins, and as long again until it pushes in full
  float push = 20, lostToDrift = 1.1f;  // m/s² on a straight way; none in a slide of 41 degrees
  float share = .97f, fades = .12f;     // of that speed: up to the first it pushes, less and less over the second

  // Below this share of that speed a boost kicks as one that is well timed (but after a head-on crash), and burns nothing; there is
  // always some left for it
  float hard = .6f, spareBoost = .2f;

  // Whoever was nearly stopped has the car on its way again at once: the slower it is, the more it swings round and leaps off
  float crawling = 22;       // m/s; from there on they do nothing
  float leap = 16;           // m/s², the more the nose points onwards
  float turn = 3.4f;         // rad/s, with the wheel turned that way …
  float turnByItself = .6f;  // … and the share of it without; none for whoever steers elsewhere
  float straight = .35f;     // rad: what is left to turn that slows it
};

// Things that break.
struct SmashTuning {
  float sparks = 3, leastSparks = 20;  // for each m/s
  float shake = .42f, shakeSpeed = 75;
  float taken = .5f;  // share of the car's speed that they fly off with
};

// A touch that lasts is a scrape, unless it changes the speed by more than 20 m/s: then it is a crash again.
struct WallTuning {
  float crashChange = 400;                    // that speed, squared
  float mostTurned = .8f;                     // how far it was turned round: 1 is back where it came from
  float leastAngle = .05f, mostAngle = 1.5f;  // the same for the damage: 1 is a right angle
  float steerOff = .035f, steerOffAhead = 2;  // a scrape turns the wheel away from the wall, as seen so many m ahead
  float grindSpeed = 7.5f, leastGrind = .025f, mostGrind = 1.5f;
  float sparksSpeed = 20, sparks = 50;
  float knockSparks = 1500;  // for a strength of 1
  float shake = 2.75f;

  float taken = .2f, mostTaken = .4f;  // share of the player's speed that a crash takes, by that change; of any
  float headOn = .4f;  // share of its speed, squared, that the wall takes: from there on such a crash costs boost, too

  // What is left of its speed on straight roads, and what it loses of its gears
  float kept = .95f, keptByMuscle = .999f, keptInCrash = .9f, keptInCrashByMuscle = .995f;
  float gearLoss = .01f, gearLossOfMuscle = .005f;
  float gearLossByForce = .4f, gearLossByTurn = .5f, crashLossOfMuscle = .4f;  // in a crash; the last is a share of both

  struct Spin {
    float pitch, roll;
  };
  Spin spinKept{.25f, .1f}, spinKeptInAir{.1f, .05f};
};

// How hard a landing is goes by the fall's speed, or by the time in the air.
struct LandingTuning {
  float fallShare = .1f, byTime = 1.25f;
  float slamAfter = .1f, softUntil = .2f;     // the time in the air from which the camera feels the touch
  float mostLift = 2.5f, mostLiftInFall = 1;  // what the ground may give it upwards …
  float hardFall = -10;                       // … unless it fell faster than that
  float mostLiftWhileItLasts = .4f;           // … in each step after the first
  float soundAfter = .15f, loudAfter = .5f, shakeAfter = .4f, leastShake = .2f;
};

// Whoever gets no further, or lies on its roof, is put back on the road; whoever crawls may ask for it.
struct StuckTuning {
  float still = 2, crawling = 6, freed = 10;  // m/s
  float memory = .1f, memoryOfRoof = .5f;     // how long a touch counts
  float untilBack = 3, untilButton = 1, buttonStays = 2;
  float onItsSide = .33f, mostPaceOnItsSide = .1f;  // height of what points up on the car; share of the top speed
  float sparksSpeed = 7.5f, sparks = 1.5f;
};

}  // namespace KovraEngine
