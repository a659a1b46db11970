// The game's audio design: its events, the effect of their parameters, and the states of the mix. Makes the resource "AudioEngine".
#include "engine/sound/AudioHost.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"

using engine::AudioBus, engine::AudioDesign, engine::AudioEvent, engine::AudioSnapshot;
using Controls = std::vector<AudioEvent::Control>;

namespace content::sounds {

// m, for `fullVolumeDistance`: the camera never gets further away from the player's car, so a boost doesn't make the car quieter.
constexpr float maxCameraDistance = 14;

static void AddEngine(AudioDesign& design) {
  // A control: its parameter; gain and pitch at both ends of its range; the range, if it isn't 0 to 1.
  // The engine is quieter on open road, so that drifts and boosts stand out; and a little higher on long drives.
  const Controls heat{{"SlipAngle", {.75f, .9f}, {1, 1}, {.1f, .35f}}, {"time", {1, 1}, {1, 1.05f}}};
  const Controls speed{{"Speed", {.6f, 1}, {.92f, 1.05f}}, heat[0], heat[1]};
  auto add = [&](const char* name, float seconds, const Controls& controls = {}) -> AudioEvent& {
    return design.events.emplace_back(AudioEvent{.name = name,
        .bus = AudioBus::Engine,
        .fromBank = true,
        .seconds = seconds,
        .fade = .25f,
        .fullVolumeDistance = maxCameraDistance,
        .controls = controls});
  };
  auto addLoop = [&](const char* name, float effort, float speed, const Controls& controls = {}) -> AudioEvent& {
    AudioEvent& loop = add(name, 1, controls);
    loop.loops = true;
    loop.effort = effort;
    loop.speed = speed;
    return loop;
  };
  addLoop("Eng/Start", /*effort=*/1, /*speed=*/.2f).seconds = 3.5f;
  addLoop("Eng/Accel", /*effort=*/1, /*speed=*/.6f, heat);
  addLoop("Eng/Boost", /*effort=*/1.07f, /*speed=*/.6f, {{"SlipAngle", {1, 1}, {1, 1.04f}}, {"time", {1, .6f}, {1, 1}, {.5f, 1}}});
  addLoop("Eng/Idle", /*effort=*/0, /*speed=*/0);
  addLoop("Eng/RevUp", /*effort=*/0, /*speed=*/1);
  addLoop("Eng/RevDown", /*effort=*/0, /*speed=*/0);
  addLoop("Eng/RevLimit", /*effort=*/0, /*speed=*/1);
  add("Eng/Ramp", /*seconds=*/1.6f);
  add("Eng/Land", /*seconds=*/1.2f, speed);
  add("Eng/Crash", /*seconds=*/1.7f, speed);
  add("Eng/Skid", /*seconds=*/1.6f);
  add("Eng/Rev", /*seconds=*/1.4f);
  add("Eng/RevHigh", /*seconds=*/1.8f);
}

static void AddRoad(AudioDesign& design) {
  auto add = [&](const char* name, bool loops, const char* blend, const Controls& controls) {
    design.events.push_back({.name = name,
        .bus = AudioBus::Road,
        .loops = loops,
        .fullVolumeDistance = maxCameraDistance,
        .blend = blend,
        .controls = controls});
  };
  const AudioEvent::Control driftPitch{"SlipAngle", {1, 1}, {1, .95f}};  // lower in a drift, as the car moves ahead more slowly
  // These events' "Speed" reaches its maximum long before the car's; only this parameter tells how fast a boost is.
  const AudioEvent::Control pace{"Pace", {.7f, 1.5f}, {.9f, 1.3f}, {.3f, 1}};
  add("carMisc/travelWind", /*loops=*/true, "Speed", {{"Speed", {0, .7f}, {.8f, 1.2f}}, pace, driftPitch});
  add("carMisc/airtimeWind", /*loops=*/true, "Speed", {{"Speed", {.4f, 1}, {.85f, 1.15f}}});
  add("surfaces/roll", /*loops=*/true, "", {{"Speed", {0, .7f}, {.75f, 1.2f}}, pace, driftPitch});
  // Silent while the car drives straight, and louder than the engine in a drift of 15 degrees. Deeper drifts sound higher.
  add("surfaces/skid", /*loops=*/true, "SlipAngle",
      {{"SlipAngle", {0, 1}, {1, 1}, {.06f, .33f}}, {"SlipAngle", {1, 1}, {.92f, 1.12f}, {.1f, .8f}},
          {"Speed", {.3f, 1}, {.9f, 1.05f}}});
  add("surfaces/brake", /*loops=*/false, "", {{"Speed", {.2f, 1}, {.9f, 1.05f}}, driftPitch});
}

static void AddWorld(AudioDesign& design) {
  auto add = [&](std::initializer_list<const char*> names, bool loops = false, const char* blend = "", int takes = 1,
                 float seconds = 1.5f) {
    for (const char* name : names)
      design.events.push_back({.name = name, .loops = loops, .seconds = seconds, .takes = takes, .blend = blend});
  };
  add({"collision/car", "collision/AiCollision", "collision/land"}, /*loops=*/false, "force", /*takes=*/4, /*seconds=*/.8f);
  add({"collision/ObjectBarrel", "collision/ObjectBox", "collision/ObjectWirefence"}, /*loops=*/false, "force", /*takes=*/4,
      /*seconds=*/.6f);
  add({"collision/grind"}, /*loops=*/true, "Speed");
  add({"collision/ObjectVeg"}, /*loops=*/false, "", /*takes=*/2, /*seconds=*/.5f);
  add({"trackEvent/Fireworks"}, /*loops=*/false, "", /*takes=*/2);
  for (auto [name, distance] : {std::pair("trackEvent/Avalanche", 60.f), {"trackEvent/Flames", 30}, {"trackEvent/FireBowls", 30}}) {
    add({name}, /*loops=*/false, "", /*takes=*/1, /*seconds=*/4);
    design.events.back().fullVolumeDistance = distance;
  }
  add({"trackEvent/Cheers"}, /*loops=*/false, "", /*takes=*/2, /*seconds=*/6);
  design.events.back().fullVolumeDistance = 50;
  add({"carMisc/FuryLoop", "carMisc/Siren", "tutorial/chopperLoop", "tutorial/chopperLoopSkip"}, /*loops=*/true);
  add({"chopper/loop"}, /*loops=*/true);
  design.events.back().fullVolumeDistance = 25;  // hunts the player from 50 m away
  add({"chopper/missileFire"});
  design.events.back().fullVolumeDistance = 30;
  add({"carMisc/FuryEnd", "tutorial/cableRelease", "tutorial/introBoost", "tutorial/truckBurst",
      "tutorial/distantRefineryExplosion", "tutorial/drivepastBeforeExplosion", "tutorial/challengerEngine"});
  for (auto [name, ducking] :
      {std::pair("carMisc/Boost", 7.f), {"carMisc/FuryStart", 5}, {"chopper/missileExplode", 6}, {"trackEvent/TruckBricks", 6},
          {"collision/finalTakedown", 10}, {"collision/terminal", 10}, {"chopper/takedown", 10}, {"trackEvent/Explosion", 9},
          {"trackEvent/ExplosionContainers", 9}, {"trackEvent/ExplosionSlowmotion", 9}, {"trackEvent/TankerExplodes", 10}}) {
    add({name});
    design.events.back().ducking = ducking;
  }
}

static void AddScreens(AudioDesign& design) {
  auto add = [&](std::initializer_list<const char*> names, bool loops = false) {
    for (const char* name : names)
      design.events.push_back({.name = name, .bus = AudioBus::Interface, .loops = loops, .seconds = .6f});
  };
  add({"chopper/missileLocked", "gameui/SlowmoLoop", "ui/missionTextLoop", "rewards/coinLoop", "rewards/rewardLoopGold",
          "rewards/rewardLoopSilver", "rewards/rewardLoopRespect"},
      /*loops=*/true);
  add({"garage/ambience"}, /*loops=*/true);
  design.events.back().fade = .6f;  // a room's ambience doesn't end abruptly
  add({"chopper/missileTracking", "ui/flyoutOpen", "ui/flyoutClose", "ui/popupOpen", "ui/clickSmall", "ui/clickMid", "ui/toggleOn",
      "ui/toggleOff", "ui/openShop", "ui/missionBrief", "ui/missionNext", "ui/dossier", "ui/caseSlam", "ui/caseAvailable",
      "ui/modeUnlocked", "ui/AgeEntry", "ui/UpgradeSwish", "ui/handbrakeTurn", "ui/versusLoader", "logo/on", "logo/off",
      "training/missionComplete", "training/barFill", "training/newMission", "training/greenTick", "training/carSlideIn",
      "garage/gold", "garage/silver", "garage/fitPart", "garage/partsItem", "garage/partsOpen", "garage/partsClose",
      "garage/click2spin", "custom/select", "custom/part", "custom/paint", "respect/levelUp"});
  add({"rewards/reveal", "rewards/flip00generic", "rewards/flip01common", "rewards/flip02uncommon", "rewards/flip03rare",
      "rewards/flip04epic", "rewards/flip05legendary", "rewards/flipCar", "rewards/chestOpen", "rewards/chestInitialBurst",
      "rewards/chestBurst", "rewards/cardFlyout", "rewards/coinAppear", "rewards/coinGoldAppear", "rewards/summary", "rewards/tap",
      "showroom/reveal01", "showroom/reveal02", "showroom/reveal03", "showroom/reveal04", "showroom/revealFinal"});
  add({"gameui/raceClick", "gameui/selectPanel", "gameui/noRaceClick", "gameui/raceCompleted", "gameui/count3", "gameui/count2",
      "gameui/count1", "gameui/countgo", "gameui/carRestart", "gameui/SlowmoOn", "gameui/SlowmoOff", "gameui/pause",
      "gameui/unpause", "gameui/Finish", "gameui/FinishClosed", "gameui/dialogueOpen", "gameui/dialogueClose", "gameui/checkpoint",
      "gameui/timerCount", "gameui/timerOut", "gameui/completeFinish", "gameui/completeVictory", "gameui/completeLose",
      "gameui/bpReveal", "gameui/bpCount", "gameui/starSmash", "gameui/starCount"});
  for (AudioEvent& event : design.events)  // the end of a race stands out from other sounds
    if (event.name == "gameui/completeFinish" || event.name == "gameui/completeVictory") event.ducking = 7;
}

static void AddMusic(AudioDesign& design) {
  constexpr float fade = .6f;                 // s in which one piece changes into the next
  const Controls heat{{"Heat", {1, 1.35f}}};  // while the car drifts or boosts
  for (const char* name : {"Music/TutorialText", "Music/TutorialCinematic"})
    design.events.push_back({.name = name, .bus = AudioBus::Music, .loops = true, .fade = fade});
  design.events.push_back({.name = "Music/TutorialGame", .bus = AudioBus::Music, .loops = true, .fade = fade, .controls = heat});
  design.events.push_back(
      {.name = "Music/Frontend", .bus = AudioBus::Music, .loops = true, .fade = fade, .takes = 3, .repeatsPerTake = 2});
  design.events.push_back(
      {.name = "Music/Racing", .bus = AudioBus::Music, .loops = true, .fade = fade, .takes = 6, .controls = heat});
  design.events.push_back({.name = "trackAmb/default", .bus = AudioBus::Ambience, .loops = true, .isLocal = true, .fade = fade});
}

const AudioDesign& TheAudioDesign() {
  static const AudioDesign design = [] {
    AudioDesign result;
    AddEngine(result);
    AddRoad(result);
    AddWorld(result);
    AddScreens(result);
    AddMusic(result);
    constexpr float off = AudioSnapshot::Mute;
    // levels of world, road, ambience, engine, interface and music in dB; brightness; reverb; snapshot that follows
    result.snapshots = {{"default", {0, 0, 0, 0, 0, -4}}, {"PreRace", {-6, off, -3, -5, 0, -4}},
        {"gameplay", {-4, -3, -8, 0, 0, -4}}, {"paused", {off, off, off, off, 0, -5}},
        {"terminal crash", {0, off, -10, -12, 0, -10}, .35f, 0, "wrecked"}, {"air time", {-2.5f, 0, -9, -4, 0, -4}},
        {"SlowMo", {-4, -10, -10, -10, 0, -6}, .08f, 0, "slow"}, {"TakedownSloMo", {-2.5f, -10, -10, -10, 0, -10}, .08f},
        {"gameplayTunnel", {-2.5f, -3, -11, 0, 0, -4}, 1, .55f}, {"air time Tunnel", {-2.5f, 0, -11, -4, 0, -4}, 1, .55f},
        // These follow on the short states above, and may last: a lesson until the player has read it, the choice to race on for
        // ten seconds. So the music gets louder again.
        {"slow", {-4, -12, -12, -12, 0, -2}, .8f}, {"wrecked", {0, off, -14, -14, 0, -5}, .6f}};
    result.levelNames.fill("sfxVolume");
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
