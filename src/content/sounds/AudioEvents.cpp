// The numbers are chosen by ear. Distances are in m, times in s; see AudioEvent.
#include "content/sounds/AudioEvents.h"
#include <initializer_list>

using engine::AudioBus, engine::AudioEvent;

namespace content::sounds {

using Events = std::vector<AudioEvent>;
using Controls = std::vector<AudioEvent::Control>;

// ---- events of cars. Their parameters change gain and pitch, and go from 0 to 1:
//   SlipAngle  1 is a drift of 45 degrees
//   Speed      1 is reached at 65 % of the top speed; of the tyres' skid, at half that speed
//   Pace       1 is the top speed in a boost
//   time       1 is reached after 3 minutes of driving, or after 8 s of a boost
// {.parameter = "Speed", .gain = {.6f, 1}} has the gain .6 where the parameter is 0, and 1 where the parameter is 1. `range` limits
// this to a part of the parameter's values.

// The largest distance in m from the camera to the player's car, which occurs during a boost. Used as `fullVolumeDistance`, so that
// the car's volume doesn't depend on the camera.
static constexpr float maxCameraDistance = 14;

static Events EngineEvents() {
  // On a straight road, the engine is quieter, so that drifts and boosts stand out. On long drives, its pitch rises a little.
  const AudioEvent::Control drift{.parameter = "SlipAngle", .gain = {.75f, .9f}, .range = {.1f, .35f}};
  const AudioEvent::Control longDrive{.parameter = "time", .pitch = {1, 1.05f}};
  const AudioEvent::Control louderWithSpeed{.parameter = "Speed", .gain = {.6f, 1}, .pitch = {.92f, 1.05f}};
  const Controls driving{drift, longDrive};
  const Controls impact{louderWithSpeed, drift, longDrive};
  // The roar of a boost gets softer in its second half.
  const Controls boost{{.parameter = "SlipAngle", .pitch = {1, 1.04f}}, {.parameter = "time", .gain = {1, .6f}, .range = {.5f, 1}}};

  Events events{
      {.name = "Eng/Start", .loops = true, .seconds = 3.5f, .speed = .2f},  // Eng/Accel takes over after 2.5 s, see CarAudio
      {.name = "Eng/Accel", .loops = true, .controls = driving},
      {.name = "Eng/Boost", .loops = true, .effort = 1.07f, .controls = boost},
      {.name = "Eng/Idle", .loops = true, .isInNeutral = true, .speed = 0},
      {.name = "Eng/RevUp", .loops = true, .isInNeutral = true, .speed = 1},
      {.name = "Eng/RevDown", .loops = true, .isInNeutral = true, .speed = 0},
      {.name = "Eng/RevLimit", .loops = true, .isInNeutral = true, .speed = 1},
      {.name = "Eng/Ramp", .seconds = 1.6f},
      {.name = "Eng/Land", .seconds = 1.2f, .controls = impact},
      {.name = "Eng/Crash", .seconds = 1.7f, .controls = impact},
      {.name = "Eng/Skid", .seconds = 1.6f},
      {.name = "Eng/Rev", .seconds = 1.4f},
      {.name = "Eng/RevHigh", .seconds = 1.8f},
  };
  for (AudioEvent& event : events) {
    event.bus = AudioBus::Engine;
    event.fromBank = true;
    event.fade = .25f;
    event.fullVolumeDistance = maxCameraDistance;
  }
  return events;
}

static Events RoadEvents() {
  // The pitch of the road's sound falls in a drift, as the car moves ahead more slowly.
  const AudioEvent::Control driftPitch{.parameter = "SlipAngle", .pitch = {1, .95f}};
  // "Speed" reaches its maximum long before the car does; only "Pace" tells how fast a boost is.
  const AudioEvent::Control pace{.parameter = "Pace", .gain = {.7f, 1.5f}, .pitch = {.9f, 1.3f}, .range = {.3f, 1}};
  const AudioEvent::Control wind{.parameter = "Speed", .gain = {0, .7f}, .pitch = {.8f, 1.2f}};
  const AudioEvent::Control airWind{.parameter = "Speed", .gain = {.4f, 1}, .pitch = {.85f, 1.15f}};
  const AudioEvent::Control rolling{.parameter = "Speed", .gain = {0, .7f}, .pitch = {.75f, 1.2f}};
  const AudioEvent::Control braking{.parameter = "Speed", .gain = {.2f, 1}, .pitch = {.9f, 1.05f}};
  // The tyres are silent while the car drives straight, and louder than the engine in a drift of 15 degrees. Deeper drifts sound
  // higher.
  const Controls skid{
      {.parameter = "SlipAngle", .gain = {0, 1}, .range = {.06f, .33f}},
      {.parameter = "SlipAngle", .pitch = {.92f, 1.12f}, .range = {.1f, .8f}},
      {.parameter = "Speed", .gain = {.3f, 1}, .pitch = {.9f, 1.05f}},
  };

  Events events{
      {.name = "carMisc/travelWind", .loops = true, .blendParameter = "Speed", .controls = {wind, pace, driftPitch}},
      {.name = "carMisc/airtimeWind", .loops = true, .blendParameter = "Speed", .controls = {airWind}},
      {.name = "surfaces/roll", .loops = true, .controls = {rolling, pace, driftPitch}},
      {.name = "surfaces/skid", .loops = true, .blendParameter = "SlipAngle", .controls = skid},
      {.name = "surfaces/brake", .controls = {braking, driftPitch}},
  };
  for (AudioEvent& event : events) {
    event.bus = AudioBus::Road;
    event.fullVolumeDistance = maxCameraDistance;
  }
  return events;
}

// ---- other events

// Adds events that differ only by their names.
static void AddAlike(Events& events, AudioEvent settings, std::initializer_list<const char*> names) {
  for (const char* name : names) {
    settings.name = name;
    events.push_back(settings);
  }
}

static Events WorldEvents() {
  Events events;
  AddAlike(events, {.seconds = .8f, .takes = 4, .blendParameter = "force"},
      {"collision/car", "collision/AiCollision", "collision/land"});
  AddAlike(events, {.seconds = .6f, .takes = 4, .blendParameter = "force"},
      {"collision/ObjectBarrel", "collision/ObjectBox", "collision/ObjectWirefence"});
  AddAlike(events, {.loops = true, .blendParameter = "Speed"}, {"collision/grind"});
  AddAlike(events, {.seconds = .5f, .takes = 2}, {"collision/ObjectVeg"});
  AddAlike(events, {.seconds = 1.5f, .takes = 2}, {"trackEvent/Fireworks"});
  AddAlike(events, {.seconds = 4, .fullVolumeDistance = 60}, {"trackEvent/Avalanche"});
  AddAlike(events, {.seconds = 4, .fullVolumeDistance = 30}, {"trackEvent/Flames", "trackEvent/FireBowls"});
  AddAlike(events, {.seconds = 6, .fullVolumeDistance = 50, .takes = 2}, {"trackEvent/Cheers"});
  AddAlike(events, {.loops = true}, {"carMisc/FuryLoop", "carMisc/Siren", "tutorial/chopperLoop", "tutorial/chopperLoopSkip"});
  AddAlike(
      events, {.loops = true, .fullVolumeDistance = 25}, {"chopper/loop"});  // the helicopter is 50 m away: audible, but not loud
  AddAlike(events, {.seconds = 1.5f, .fullVolumeDistance = 30}, {"chopper/missileFire"});
  AddAlike(events, {.seconds = 1.5f},
      {"carMisc/FuryEnd", "tutorial/cableRelease", "tutorial/introBoost", "tutorial/truckBurst",
          "tutorial/distantRefineryExplosion", "tutorial/drivepastBeforeExplosion", "tutorial/challengerEngine"});
  // Loud events make other sounds softer for a moment.
  AddAlike(events, {.seconds = 1.5f, .ducking = 7}, {"carMisc/Boost"});
  AddAlike(events, {.seconds = 1.5f, .ducking = 5}, {"carMisc/FuryStart"});
  AddAlike(events, {.seconds = 1.5f, .ducking = 6}, {"chopper/missileExplode", "trackEvent/TruckBricks"});
  AddAlike(events, {.seconds = 1.5f, .ducking = 10}, {"collision/finalTakedown", "collision/terminal", "chopper/takedown"});
  AddAlike(events, {.seconds = 1.5f, .ducking = 9},
      {"trackEvent/Explosion", "trackEvent/ExplosionContainers", "trackEvent/ExplosionSlowmotion"});
  AddAlike(events, {.seconds = 1.5f, .ducking = 10}, {"trackEvent/TankerExplodes"});
  return events;
}

static Events ScreenEvents() {
  Events events;
  const AudioEvent brief{.bus = AudioBus::Interface, .seconds = .6f};
  AddAlike(events, {.bus = AudioBus::Interface, .loops = true},
      {"chopper/missileLocked", "gameui/SlowmoLoop", "ui/missionTextLoop", "rewards/coinLoop", "rewards/rewardLoopGold",
          "rewards/rewardLoopSilver", "rewards/rewardLoopRespect"});
  // A room's ambience doesn't end abruptly.
  AddAlike(events, {.bus = AudioBus::Interface, .loops = true, .fade = .6f}, {"garage/ambience"});
  AddAlike(events, brief, {"chopper/missileTracking"});
  // Buttons, popups and the garage
  AddAlike(events, brief,
      {"ui/flyoutOpen", "ui/flyoutClose", "ui/popupOpen", "ui/clickSmall", "ui/clickMid", "ui/toggleOn", "ui/toggleOff",
          "ui/openShop", "ui/missionBrief", "ui/missionNext", "ui/dossier", "ui/caseSlam", "ui/caseAvailable", "ui/modeUnlocked",
          "ui/AgeEntry", "ui/UpgradeSwish", "ui/handbrakeTurn", "ui/versusLoader", "logo/on", "logo/off",
          "training/missionComplete", "training/barFill", "training/newMission", "training/greenTick", "training/carSlideIn",
          "garage/gold", "garage/silver", "garage/fitPart", "garage/partsItem", "garage/partsOpen", "garage/partsClose",
          "garage/click2spin", "custom/select", "custom/part", "custom/paint"});
  // Rewards and new cars
  AddAlike(events, brief,
      {"respect/levelUp", "rewards/reveal", "rewards/flip00generic", "rewards/flip01common", "rewards/flip02uncommon",
          "rewards/flip03rare", "rewards/flip04epic", "rewards/flip05legendary", "rewards/flipCar", "rewards/chestOpen",
          "rewards/chestInitialBurst", "rewards/chestBurst", "rewards/cardFlyout", "rewards/coinAppear", "rewards/coinGoldAppear",
          "rewards/summary", "rewards/tap", "showroom/reveal01", "showroom/reveal02", "showroom/reveal03", "showroom/reveal04",
          "showroom/revealFinal"});
  // Races
  AddAlike(events, brief,
      {"gameui/raceClick", "gameui/selectPanel", "gameui/noRaceClick", "gameui/raceCompleted", "gameui/count3", "gameui/count2",
          "gameui/count1", "gameui/countgo", "gameui/carRestart", "gameui/SlowmoOn", "gameui/SlowmoOff", "gameui/pause",
          "gameui/unpause", "gameui/Finish", "gameui/FinishClosed", "gameui/dialogueOpen", "gameui/dialogueClose",
          "gameui/checkpoint", "gameui/timerCount", "gameui/timerOut"});
  // The end of a race makes other sounds softer for a moment.
  AddAlike(events, {.bus = AudioBus::Interface, .seconds = .6f, .ducking = 7}, {"gameui/completeFinish", "gameui/completeVictory"});
  AddAlike(events, brief, {"gameui/completeLose", "gameui/bpReveal", "gameui/bpCount", "gameui/starSmash", "gameui/starCount"});
  return events;
}

static Events MusicEvents() {
  const Controls heat{{.parameter = "Heat", .gain = {1, 1.35f}}};  // louder while the car drifts or boosts
  Events events{
      {.name = "Music/TutorialText"},
      {.name = "Music/TutorialCinematic"},
      {.name = "Music/TutorialGame", .controls = heat},
      {.name = "Music/Frontend", .takes = 3, .repeatsPerTake = 2},
      {.name = "Music/Racing", .takes = 6, .controls = heat},
  };
  for (AudioEvent& event : events) event.bus = AudioBus::Music;
  events.push_back({.name = "trackAmb/default", .bus = AudioBus::Ambience, .dependsOnPlace = true});
  for (AudioEvent& event : events) {
    event.loops = true;
    event.fade = .6f;
  }
  return events;
}

Events MakeAudioEvents() {
  Events all;
  for (const Events& events : {EngineEvents(), RoadEvents(), WorldEvents(), ScreenEvents(), MusicEvents()})
    all.insert(all.end(), events.begin(), events.end());
  return all;
}

}  // namespace content::sounds
