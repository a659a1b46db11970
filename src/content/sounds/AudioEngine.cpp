// The game's audio design: its events, the effect of their parameters, and the states of the mix. Makes the resource "AudioEngine".
#include <initializer_list>
#include <utility>
#include "engine/sound/AudioHost.h"
#include "engine/storage/ResourceMaker.h"
#include "game/audio/AudioManager.h"

using engine::AudioBus, engine::AudioDesign, engine::AudioEvent, engine::AudioSnapshot;
using Controls = std::vector<AudioEvent::Control>;

namespace content::sounds {

// Largest distance in m from the camera to the player's car. As `fullVolumeDistance`, it keeps the car equally loud in a boost.
constexpr float maxCameraDistance = 14;

// Parameters change gain and pitch. Of each pair of numbers, the first applies at the lower end of the parameter's range, the
// second at the upper end. Parameters go from 0 to 1. SlipAngle: 1 is a drift of 45 degrees; time: since the event's start; Speed,
// Pace: see CarAudio.h

static void AddEngine(AudioDesign& design) {
  // On open road, the engine is quieter, so that drifts and boosts stand out. On long drives, its pitch rises a little.
  const AudioEvent::Control drift{.parameter = "SlipAngle", .gain = {.75f, .9f}, .range = {.1f, .35f}};
  const AudioEvent::Control longDrive{.parameter = "time", .pitch = {1, 1.05f}};
  const AudioEvent::Control louderWithSpeed{.parameter = "Speed", .gain = {.6f, 1}, .pitch = {.92f, 1.05f}};
  const Controls driving{drift, longDrive}, hits{louderWithSpeed, drift, longDrive};
  // The roar of a boost gets softer in its second half.
  const Controls boost{{.parameter = "SlipAngle", .pitch = {1, 1.04f}}, {.parameter = "time", .gain = {1, .6f}, .range = {.5f, 1}}};
  const auto add = [&](AudioEvent event) {
    event.bus = AudioBus::Engine;
    event.fromBank = true;
    event.fade = .25f;
    event.fullVolumeDistance = maxCameraDistance;
    design.events.push_back(std::move(event));
  };
  add({.name = "Eng/Start", .loops = true, .seconds = 3.5f, .speed = .2f});
  add({.name = "Eng/Accel", .loops = true, .controls = driving});
  add({.name = "Eng/Boost", .loops = true, .effort = 1.07f, .controls = boost});
  add({.name = "Eng/Idle", .loops = true, .isInNeutral = true, .speed = 0});
  add({.name = "Eng/RevUp", .loops = true, .isInNeutral = true, .speed = 1});
  add({.name = "Eng/RevDown", .loops = true, .isInNeutral = true, .speed = 0});
  add({.name = "Eng/RevLimit", .loops = true, .isInNeutral = true, .speed = 1});
  add({.name = "Eng/Ramp", .seconds = 1.6f});
  add({.name = "Eng/Land", .seconds = 1.2f, .controls = hits});
  add({.name = "Eng/Crash", .seconds = 1.7f, .controls = hits});
  add({.name = "Eng/Skid", .seconds = 1.6f});
  add({.name = "Eng/Rev", .seconds = 1.4f});
  add({.name = "Eng/RevHigh", .seconds = 1.8f});
}

static void AddRoad(AudioDesign& design) {
  // The pitch of the road's sound falls in a drift, as the car moves ahead more slowly.
  const AudioEvent::Control driftPitch{.parameter = "SlipAngle", .pitch = {1, .95f}};
  // These events' "Speed" reaches its maximum long before the car's; only this parameter tells how fast a boost is.
  const AudioEvent::Control pace{.parameter = "Pace", .gain = {.7f, 1.5f}, .pitch = {.9f, 1.3f}, .range = {.3f, 1}};
  const AudioEvent::Control wind{.parameter = "Speed", .gain = {0, .7f}, .pitch = {.8f, 1.2f}};
  const AudioEvent::Control airWind{.parameter = "Speed", .gain = {.4f, 1}, .pitch = {.85f, 1.15f}};
  const AudioEvent::Control rolling{.parameter = "Speed", .gain = {0, .7f}, .pitch = {.75f, 1.2f}};
  const AudioEvent::Control braking{.parameter = "Speed", .gain = {.2f, 1}, .pitch = {.9f, 1.05f}};
  // The tyres are silent while the car drives straight, and louder than the engine in a drift of 15 degrees. Deeper drifts sound
  // higher.
  const Controls skid{{.parameter = "SlipAngle", .gain = {0, 1}, .range = {.06f, .33f}},
      {.parameter = "SlipAngle", .pitch = {.92f, 1.12f}, .range = {.1f, .8f}},
      {.parameter = "Speed", .gain = {.3f, 1}, .pitch = {.9f, 1.05f}}};
  const auto add = [&](AudioEvent event) {
    event.bus = AudioBus::Road;
    event.fullVolumeDistance = maxCameraDistance;
    design.events.push_back(std::move(event));
  };
  add({.name = "carMisc/travelWind", .loops = true, .blendParameter = "Speed", .controls = {wind, pace, driftPitch}});
  add({.name = "carMisc/airtimeWind", .loops = true, .blendParameter = "Speed", .controls = {airWind}});
  add({.name = "surfaces/roll", .loops = true, .controls = {rolling, pace, driftPitch}});
  add({.name = "surfaces/skid", .loops = true, .blendParameter = "SlipAngle", .controls = skid});
  add({.name = "surfaces/brake", .controls = {braking, driftPitch}});
}

// Adds events with the same settings.
static void AddAlike(AudioDesign& design, std::initializer_list<const char*> names, AudioEvent settings) {
  for (const char* name : names) {
    settings.name = name;
    design.events.push_back(settings);
  }
}

static void AddWorld(AudioDesign& design) {
  constexpr float usualSeconds = 1.5f;
  const auto add = [&](std::initializer_list<const char*> names, const AudioEvent& settings) { AddAlike(design, names, settings); };
  add({"collision/car", "collision/AiCollision", "collision/land"}, {.seconds = .8f, .takes = 4, .blendParameter = "force"});
  add({"collision/ObjectBarrel", "collision/ObjectBox", "collision/ObjectWirefence"},
      {.seconds = .6f, .takes = 4, .blendParameter = "force"});
  add({"collision/grind"}, {.loops = true, .blendParameter = "Speed"});
  add({"collision/ObjectVeg"}, {.seconds = .5f, .takes = 2});
  add({"trackEvent/Fireworks"}, {.seconds = usualSeconds, .takes = 2});
  add({"trackEvent/Avalanche"}, {.seconds = 4, .fullVolumeDistance = 60});
  add({"trackEvent/Flames", "trackEvent/FireBowls"}, {.seconds = 4, .fullVolumeDistance = 30});
  add({"trackEvent/Cheers"}, {.seconds = 6, .fullVolumeDistance = 50, .takes = 2});
  add({"carMisc/FuryLoop", "carMisc/Siren", "tutorial/chopperLoop", "tutorial/chopperLoopSkip"}, {.loops = true});
  add({"chopper/loop"}, {.loops = true, .fullVolumeDistance = 25});  // the helicopter is 50 m away: audible, but not loud
  add({"chopper/missileFire"}, {.seconds = usualSeconds, .fullVolumeDistance = 30});
  add({"carMisc/FuryEnd", "tutorial/cableRelease", "tutorial/introBoost", "tutorial/truckBurst",
          "tutorial/distantRefineryExplosion", "tutorial/drivepastBeforeExplosion", "tutorial/challengerEngine"},
      {.seconds = usualSeconds});
  for (auto [name, ducking] :
      {std::pair("carMisc/Boost", 7.f), {"carMisc/FuryStart", 5}, {"chopper/missileExplode", 6}, {"trackEvent/TruckBricks", 6},
          {"collision/finalTakedown", 10}, {"collision/terminal", 10}, {"chopper/takedown", 10}, {"trackEvent/Explosion", 9},
          {"trackEvent/ExplosionContainers", 9}, {"trackEvent/ExplosionSlowmotion", 9}, {"trackEvent/TankerExplodes", 10}})
    add({name}, {.seconds = usualSeconds, .ducking = ducking});
}

static void AddScreens(AudioDesign& design) {
  const auto add = [&](std::initializer_list<const char*> names) {
    AddAlike(design, names, {.bus = AudioBus::Interface, .seconds = .6f});
  };
  AddAlike(design,
      {"chopper/missileLocked", "gameui/SlowmoLoop", "ui/missionTextLoop", "rewards/coinLoop", "rewards/rewardLoopGold",
          "rewards/rewardLoopSilver", "rewards/rewardLoopRespect"},
      {.bus = AudioBus::Interface, .loops = true});
  // A room's ambience doesn't end abruptly.
  AddAlike(design, {"garage/ambience"}, {.bus = AudioBus::Interface, .loops = true, .fade = .6f});
  // Buttons, popups and the garage
  add({"chopper/missileTracking", "ui/flyoutOpen", "ui/flyoutClose", "ui/popupOpen", "ui/clickSmall", "ui/clickMid", "ui/toggleOn",
      "ui/toggleOff", "ui/openShop", "ui/missionBrief", "ui/missionNext", "ui/dossier", "ui/caseSlam", "ui/caseAvailable",
      "ui/modeUnlocked", "ui/AgeEntry", "ui/UpgradeSwish", "ui/handbrakeTurn", "ui/versusLoader", "logo/on", "logo/off",
      "training/missionComplete", "training/barFill", "training/newMission", "training/greenTick", "training/carSlideIn",
      "garage/gold", "garage/silver", "garage/fitPart", "garage/partsItem", "garage/partsOpen", "garage/partsClose",
      "garage/click2spin", "custom/select", "custom/part", "custom/paint", "respect/levelUp"});
  // Rewards and new cars
  add({"rewards/reveal", "rewards/flip00generic", "rewards/flip01common", "rewards/flip02uncommon", "rewards/flip03rare",
      "rewards/flip04epic", "rewards/flip05legendary", "rewards/flipCar", "rewards/chestOpen", "rewards/chestInitialBurst",
      "rewards/chestBurst", "rewards/cardFlyout", "rewards/coinAppear", "rewards/coinGoldAppear", "rewards/summary", "rewards/tap",
      "showroom/reveal01", "showroom/reveal02", "showroom/reveal03", "showroom/reveal04", "showroom/revealFinal"});
  // Races
  add({"gameui/raceClick", "gameui/selectPanel", "gameui/noRaceClick", "gameui/raceCompleted", "gameui/count3", "gameui/count2",
      "gameui/count1", "gameui/countgo", "gameui/carRestart", "gameui/SlowmoOn", "gameui/SlowmoOff", "gameui/pause",
      "gameui/unpause", "gameui/Finish", "gameui/FinishClosed", "gameui/dialogueOpen", "gameui/dialogueClose", "gameui/checkpoint",
      "gameui/timerCount", "gameui/timerOut"});
  // The end of a race makes other sounds softer for a moment.
  AddAlike(design, {"gameui/completeFinish", "gameui/completeVictory"}, {.bus = AudioBus::Interface, .seconds = .6f, .ducking = 7});
  add({"gameui/completeLose", "gameui/bpReveal", "gameui/bpCount", "gameui/starSmash", "gameui/starCount"});
}

static void AddMusic(AudioDesign& design) {
  constexpr float fade = .6f;                                      // duration of the cross-fade between two pieces of music, in s
  const Controls heat{{.parameter = "Heat", .gain = {1, 1.35f}}};  // while the car drifts or boosts
  for (const char* name : {"Music/TutorialText", "Music/TutorialCinematic"})
    design.events.push_back({.name = name, .bus = AudioBus::Music, .loops = true, .fade = fade});
  design.events.push_back({.name = "Music/TutorialGame", .bus = AudioBus::Music, .loops = true, .fade = fade, .controls = heat});
  design.events.push_back(
      {.name = "Music/Frontend", .bus = AudioBus::Music, .loops = true, .fade = fade, .takes = 3, .repeatsPerTake = 2});
  design.events.push_back(
      {.name = "Music/Racing", .bus = AudioBus::Music, .loops = true, .fade = fade, .takes = 6, .controls = heat});
  design.events.push_back(
      {.name = "trackAmb/default", .bus = AudioBus::Ambience, .loops = true, .dependsOnPlace = true, .fade = fade});
}

// Returns the states of the mix.
static std::vector<AudioSnapshot> MakeSnapshots() {
  constexpr float off = AudioSnapshot::mute;
  // clang-format off
  return {
    // name               world  road  ambience engine interface music (dB)  brightness  reverb  next
    {"default",         { 0,     0,    0,       0,     0,        -4}},
    {"PreRace",         {-6,     off, -3,      -5,     0,        -4}},
    {"gameplay",        {-4,    -3,   -8,       0,     0,        -4}},
    {"paused",          { off,   off,  off,     off,   0,        -5}},
    {"terminal crash",  { 0,     off, -10,     -12,    0,        -10},         .35f,       0,      "wrecked"},
    {"air time",        {-2.5f,  0,   -9,      -4,     0,        -4}},
    {"SlowMo",          {-4,    -10,  -10,     -10,    0,        -6},          .08f,       0,      "slow"},
    {"TakedownSloMo",   {-2.5f, -10,  -10,     -10,    0,        -10},         .08f},
    {"gameplayTunnel",  {-2.5f, -3,   -11,      0,     0,        -4},          1,          .55f},
    {"air time Tunnel", {-2.5f,  0,   -11,     -4,     0,        -4},          1,          .55f},
    // These states follow the short states above, but can last long, for instance until the player has read a lesson. So the music
    // gets louder again.
    {"slow",            {-4,    -12,  -12,     -12,    0,        -2},          .8f},
    {"wrecked",         { 0,     off, -14,     -14,    0,        -5},          .6f},
  };
  // clang-format on
}

const AudioDesign& TheAudioDesign() {
  static const AudioDesign design = [] {
    AudioDesign result;
    AddEngine(result);
    AddRoad(result);
    AddWorld(result);
    AddScreens(result);
    AddMusic(result);
    result.snapshots = MakeSnapshots();
    result.levelNames.fill("sfxVolume");  // the names of the player's two volume settings
    result.levelNames[size_t(AudioBus::Music)] = "musicVolume";
    return result;
  }();
  return design;
}

// Makes the audio host with its groups, which the game finds by these names.
static engine::Owned<engine::SceneObject> MakeHost() {
  engine::Owned<engine::SceneObject> host = engine::SceneObject::CreateTemplate("KovraAudioMiddlewareManager");
  host->Add<engine::AudioHost>()->design = &TheAudioDesign();
  host->Add<KovraAudio::AudioCustomTimer>();
  engine::Ref<engine::SceneObject> effects = engine::SceneObject::Create(host->name + "_SFX", host.get());
  effects->Add<engine::AudioGroup>();
  engine::SceneObject::Create(effects->name + "_GroupCarEngines", effects)->Add<engine::AudioGroup>();
  return host;
}
static const engine::ResourceMaker host("AudioEngine", [](const std::string&) { return MakeHost(); });

}  // namespace content::sounds
