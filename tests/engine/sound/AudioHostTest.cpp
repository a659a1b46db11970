// Tests of sound events and of the audio output, which is recorded and measured.
#include <atomic>
#include "engine/render/Camera.h"
#include "engine/sound/AudioHost.h"
#include "engine/storage/Resources.h"
#include "tests/DeviceRecording.h"
using namespace engine;

// Replaces the OpenAL function that reports whether the device is connected, since tests can't unplug one.
static bool isUnplugged = false;
extern "C" void alcGetIntegerv(ALCdevice*, ALCenum, ALCsizei, ALCint* isConnected) { *isConnected = !isUnplugged; }

namespace {

const AudioDesign design{
    .events = {{.name = "test/hit"}, {.name = "test/whistle", .loops = true}, {.name = "test/blow", .blend = "force"},
        {.name = "test/hit of a car", .blend = "force"}, {.name = "test/ground", .loops = true, .blend = "force"},
        {.name = "test/hum", .loops = true, .controls = {{"Speed", {0, 1}}}},
        {.name = "test/thunder", .loops = true, .fullVolumeDistance = 60},
        {.name = "test/wind", .bus = AudioBus::Road, .loops = true}, {.name = "test/blast", .seconds = .1f, .ducking = 20},
        {.name = "test/roar", .loops = true, .ducking = 1}, {.name = "test/warning", .bus = AudioBus::Interface, .loops = true},
        {.name = "test/hit of a bell", .bus = AudioBus::Interface}, {.name = "test/song", .bus = AudioBus::Music, .loops = true},
        {.name = "test/march", .bus = AudioBus::Music, .loops = true},
        {.name = "test/medley", .bus = AudioBus::Music, .loops = true, .takes = 2, .repeatsPerTake = 40},
        {.name = "test/album", .bus = AudioBus::Music, .loops = true, .takes = 3, .repeatsPerTake = 40},
        {.name = "test/place", .bus = AudioBus::Ambience, .loops = true, .isLocal = true},
        {.name = "test/motor", .bus = AudioBus::Engine, .loops = true, .fromBank = true, .seconds = 2},
        {.name = "test/hit of the throttle", .bus = AudioBus::Engine, .fromBank = true, .seconds = .5f}},
    .snapshots = {{"default", {}}, {"no world", {AudioSnapshot::Mute}}, {"soft", {-20, -20, -20, -20, -20, -20}},
        {"muffled", {}, .05f}, {"tunnel", {}, 1, .6f}, {"dazed", {-20, -20, -20, -20, -20, -20}, 1, 0, "default"}},
    .levelNames = {"effects", "effects", "effects", "effects", "effects", "music"}};

std::atomic<int> firstSongs = 0;  // how often the album's first song was created

// Half a second of a steady tone of 490 Hz, or 8820 Hz for the whistle, that starts at its peak except for the bell. The second
// take is half as loud.
const ResourceMaker tones("Sounds/test/*", [](const std::string& path) {
  if (path.find("blast") != path.npos) return Owned<Sound>(nullptr);  // only its effect on other sounds is tested
  if (path == "Sounds/test/album@0") ++firstSongs;
  Owned<Sound> sound(new Sound);
  Recording& tone = sound->layers.emplace_back();
  tone.loops = path.find("hit") == path.npos;
  const float length = path.find("whistle") == path.npos ? 90 : 5;  // samples
  const float loud = path.ends_with("@1") || path.find("throttle") != path.npos ? 5000 : 10000;
  const float start = path.find("bell") == path.npos ? 0 : Pi / 2;
  for (int i = 0; i < Recording::Rate / 2; ++i)
    tone.samples.push_back(int16_t(loud * std::cos(float(i) * 2 * Pi / length - start)));
  if (path.find("car") != path.npos) {  // a light and a hard hit
    sound->layers.push_back(Recording(tone));
    sound->layers[1].blendValue = 1;
    for (int16_t& sample : sound->layers[0].samples) sample /= 10;
  }
  if (path.find("ground") != path.npos)  // two surfaces, the second half as loud, each with a light and a hard contact
    for (const char* surface : {"mud", "ice"})
      for (float force : {0.f, 1.f}) {
        Recording& layer = sound->layers.emplace_back(sound->layers[0]);
        layer.switchValue = surface;
        layer.blendValue = force;
        for (int16_t& sample : layer.samples) sample = int16_t(sample * (force + .1f) / (surface[0] == 'i' ? 2 : 1));
      }
  if (path.find("ground") != path.npos) sound->layers.erase(sound->layers.begin());
  if (path.find("march") != path.npos) {  // 2 s of quiet introduction, then 2 s as loud as the others
    const std::vector<int16_t> once = tone.samples;
    for (int half = 1; half < 8; ++half) tone.samples.insert(tone.samples.end(), once.begin(), once.end());
    for (size_t i = 0; i < tone.samples.size() / 2; ++i) tone.samples[i] /= 10;
    tone.cue = 2;
  }
  if (path.find("wind") != path.npos) tone.channels = 2;
  if (path.find("motor") != path.npos) {  // an engine, which has several layers
    tone.revolutions = 240;
    sound->layers.push_back(Recording(tone));
  }
  return sound;
});

struct Recorder : DeviceRecording {
  Ref<SceneObject> ears = SceneObject::Create("Camera"), car = SceneObject::Create("car");
  Ref<AudioHost> host;

  explicit Recorder(bool isRecording = true) : DeviceRecording(isRecording) {
    ears->tag = "MainCamera";
    ears->Add<Camera>();
    Owned<SceneObject> made = SceneObject::CreateTemplate("Audio");
    made->Add<AudioHost>()->design = &design;
    SceneObject::Create("Engines", made.get())->Add<AudioGroup>();
    host = made->Copy()->Get<AudioHost>();
  }
};

}  // namespace

TEST(AudioHost, IsHeardFromWhereItPlays) {
  Recorder r;
  EXPECT_TRUE(r.IsSilent());
  r.car->Transform()->SetPosition({-20, 0, 0});
  r.host->Play("test/song", r.car);
  const Vector2 left = r.MeasureLoudness();
  EXPECT_GT(left.x, left.y * 2);
  r.car->Transform()->SetPosition({0, 0, 80});
  const Vector2 far = r.MeasureLoudness();
  EXPECT_NEAR(far.x, far.y, .002f);
  EXPECT_LT(far.x, left.x * .5f);
  r.host->Stop("test/song");
  r.host->Play("test/thunder", r.car);
  EXPECT_GT(r.MeasureLoudness().x, far.x * 4) << "what is large is heard from far away";
  r.host->Stop("test/thunder");
  r.host->Play("test/song", r.car);
  r.ears->Transform()->SetPosition({20, 0, 80});  // now the car is on the left again
  EXPECT_GT(r.MeasureLoudness().x, r.MeasureLoudness().y * 2);
  r.car->Destroy();
  EXPECT_TRUE(r.IsSilent());
}

TEST(AudioHost, LoopsContinueAfterTheDeviceIsLostAndShortSoundsEnd) {
  Recorder r;
  r.host->Play("test/song");
  r.host->Play("test/hit");
  r.MeasureLoudness();
  EXPECT_EQ(r.host->SoundCount(), 2);
  isUnplugged = true;
  world::Frames();
  isUnplugged = false;
  world::Frames(2);
  EXPECT_EQ(r.host->SoundCount(), 1);
  EXPECT_TRUE(r.host->IsActive("test/song"));
  EXPECT_FALSE(r.IsSilent());
}

TEST(AudioHost, WindComesFromBothSidesAndOnlyNearItsCar) {
  Recorder r;
  r.car->Transform()->SetPosition({-5, 0, 0});
  r.host->Play("test/wind", r.car);
  const Vector2 near = r.MeasureLoudness();
  EXPECT_NEAR(near.x, near.y, near.x * .1f);
  r.car->Transform()->SetPosition({-90, 0, 0});
  EXPECT_LT(r.MeasureLoudness().x, near.x * .2f);
}

TEST(AudioHost, TheMixerControlsVolumes) {
  Recorder r;
  r.host->Play("test/song");
  AudioMixer& mixer = *r.host->FindPart<AudioGroup>("Engines")->mixer;
  const float full = r.MeasureLoudness().x;
  mixer.TransitionTo(*mixer.FindSnapshot("soft"), .4f);
  const float between = r.MeasureLoudness().x;
  EXPECT_LT(between, full * .7f);
  EXPECT_GT(between, full * .2f);
  EXPECT_NEAR(r.MeasureLoudness().x, full * .1f, full * .02f);
  mixer.TransitionTo(*mixer.FindSnapshot("no world"), 0);
  mixer.SetFloat("effects", -80);
  EXPECT_NEAR(r.MeasureLoudness().x, full, full * .02f);  // music isn't affected
  mixer.SetFloat("music", -80);
  EXPECT_TRUE(r.IsSilent());
  EXPECT_FALSE(mixer.FindSnapshot("loud"));
}

TEST(AudioHost, TemporarySnapshotsFadeToTheNextOne) {
  Recorder r;
  r.host->Play("test/song");
  AudioMixer& mixer = *r.host->FindPart<AudioGroup>("Engines")->mixer;
  const float full = r.MeasureLoudness().x;
  mixer.TransitionTo(*mixer.FindSnapshot("dazed"), 0);
  EXPECT_NEAR(r.MeasureLoudness().x, full * .1f, full * .02f);
  world::Play(3);
  EXPECT_NEAR(r.MeasureLoudness().x, full, full * .02f);
}

TEST(AudioHost, ABlastBrieflyLowersTheMusic) {
  Recorder r;
  r.host->Play("test/song");
  const float usual = r.MeasureLoudness().x;
  r.car->Transform()->SetPosition({0, 0, 900});
  r.host->Play("test/blast", r.car);
  EXPECT_NEAR(r.MeasureLoudness().x, usual, usual * .05f) << "far away";
  r.car->Transform()->SetPosition({0, 0, 0});
  r.host->Play("test/blast", r.car);
  EXPECT_LT(r.MeasureLoudness().x, usual * .5f);
  world::Play(2);
  EXPECT_NEAR(r.MeasureLoudness().x, usual, usual * .05f);
}

TEST(AudioHost, ABlastOnlyLowersSoundsThatHavePlayedForAMoment) {
  Recorder r;
  const auto share = [&](float after) {  // fraction of the roar's volume that remains next to a blast
    r.host->Play("test/roar");
    world::Play(after);
    const float usual = r.MeasureLoudness().x;
    r.host->Play("test/blast");
    const float left = r.MeasureLoudness().x / usual;
    r.host->Stop("test/roar");
    world::Play(3);
    return left;
  };
  EXPECT_LT(share(1), .5f);
  EXPECT_GT(share(0), .9f);
}

TEST(AudioHost, SimultaneousSoundsAreHardlyLouderThanOne) {
  Recorder r;
  const auto hear = [&](const std::string& event, int cars) {
    for (int i = 0; i < cars; ++i) r.host->Play(event, SceneObject::Create("car", r.car));
    const float heard = r.MeasureLoudness().x;
    r.car->Destroy();
    r.car = SceneObject::Create("car");
    world::Play(.5);
    return heard;
  };
  const float hit = hear("test/hit", 1), warning = hear("test/warning", 1);
  EXPECT_LT(hear("test/hit", 4), hit * 2.5f);
  EXPECT_NEAR(hear("test/warning", 4), warning, warning * .1f);
  EXPECT_NEAR(hear("test/hit", 1), hit, hit * .1f);  // later sounds are as loud as the first
  Ref<SceneObject> far = SceneObject::Create("rival");
  far->Transform()->SetPosition({0, 0, 400});
  for (int i = 0; i < 4; ++i) r.host->Play("test/hit", SceneObject::Create("cone", far));
  EXPECT_NEAR(hear("test/hit", 1), hit, hit * .2f);  // distant sounds don't reduce its volume
}

TEST(AudioHost, TheMixMufflesAndEchoes) {
  Recorder r;
  AudioMixer& mixer = *r.host->FindPart<AudioGroup>("Engines")->mixer;
  r.host->Play("test/whistle");
  const float bright = r.MeasureLoudness().x;
  mixer.TransitionTo(*mixer.FindSnapshot("muffled"), 0);
  EXPECT_LT(r.MeasureLoudness().x, bright * .2f);
  r.host->Stop("test/whistle");
  for (const char* place : {"default", "tunnel"}) {
    mixer.TransitionTo(*mixer.FindSnapshot(place), 0);
    r.host->Play("test/hit");
    world::Play(.4);
    EXPECT_EQ(r.IsSilent(), place == std::string("default"));  // shortly after the end of the sound
  }
}

// Regression: slow motion, the pause menu and adverts began with a click.
TEST(AudioHost, ChangesCauseNoClicks) {
  Recorder r;
  const auto largestStep = [&](const std::function<void()>& change = nullptr) {
    const size_t begin = r.Samples().size();
    if (change) change();
    world::Play(.5);
    const std::vector<int16_t> samples = r.Samples();
    int largest = 0;
    for (size_t i = begin; i + 2 < samples.size(); i += 2) largest = std::max(largest, std::abs(samples[i + 2] - samples[i]));
    return largest;
  };
  const auto mixAs = [&](const char* name) {
    AudioMixer& mixer = *r.host->FindPart<AudioGroup>("Engines")->mixer;
    mixer.TransitionTo(*mixer.FindSnapshot(name), .01f);
  };
  r.host->Play("test/song");
  r.MeasureLoudness();
  const int usual = largestStep();
  const std::pair<const char*, std::function<void()>> changes[] = {{"muffled", [&] { mixAs("muffled"); }},
      {"clear", [&] { mixAs("default"); }}, {"paused", [&] { r.host->Pause("test/song"); }},
      {"resumed", [&] { r.host->Resume("test/song"); }}, {"stopped", [&] { r.host->Stop("test/song"); }},
      {"begun on a car", [&] { r.host->Play("test/song", r.car); }}, {"gone with it", [&] { r.car->Destroy(); }},
      {"begun", [&] { r.host->Play("test/song"); }}};
  for (auto& [what, change] : changes) {
    EXPECT_LT(largestStep(change), usual * 2) << what;
  }
  r.host->Stop("test/song");
  r.MeasureLoudness();
  const auto count = [&] {  // the results' stars: the first ones are stopped for the next ones
    for (int i = 0; i < 8; ++i) {
      r.host->Play("test/hit of a bell");
      world::Frames(4);
    }
  };
  EXPECT_LT(largestStep(count), usual * 5) << "of four that ring";
}

TEST(AudioHost, TakesPlayInTurn) {
  Recorder r;
  const auto again = [&] {
    r.host->Stop("test/medley");
    EXPECT_TRUE(r.IsSilent());
    r.host->Play("test/medley");
    return r.MeasureLoudness().x;
  };
  const float first = again(), second = again();
  EXPECT_NEAR(second, first / 2, first * .05f);
  EXPECT_NEAR(again(), first, first * .05f);
  world::Play(20);  // longer than the first take lasts
  EXPECT_NEAR(r.MeasureLoudness().x, second, first * .05f);
  world::Play(19);
  r.host->Stop("test/medley");  // shortly before the next take
  world::Play(2);
  EXPECT_TRUE(r.IsSilent());
}

TEST(AudioHost, ASongStaysInItsIntroductionUntilItsCue) {
  Recorder r;
  r.host->Play("test/song");
  const float usual = r.MeasureLoudness().x;
  r.host->Stop("test/song");
  r.host->Play("test/march");
  for (int race = 0; race < 2; ++race) {
    r.host->SetParameter("test/march", "cue", 0);
    world::Play(2.5);
    EXPECT_NEAR(r.MeasureLoudness().x, usual / 10, usual * .02f) << race;
    r.host->SetParameter("test/march", "cue", 1);
    EXPECT_NEAR(r.MeasureLoudness().x, usual, usual * .05f) << race;
  }
}

TEST(AudioHost, SongsAreUnloadedUntilTheirNextTurn) {
  Recorder r;
  firstSongs = 0;
  for (int song = 0; song < 4; ++song) {
    r.host->Play("test/album");
    EXPECT_FALSE(r.IsSilent());
    r.host->Stop("test/album");
    EXPECT_TRUE(r.IsSilent());
  }
  EXPECT_EQ(firstSongs, 2);
}

TEST(AudioHost, PlacesFadeIntoEachOther) {
  Recorder r;
  r.host->SetSwitch("test/place", "0");
  r.host->Play("test/place");
  const float first = r.MeasureLoudness().x;
  r.host->SetSwitch("test/place", "1");  // the second place is quieter
  EXPECT_NEAR(r.MeasureLoudness().x, first / 2, first * .05f);
  EXPECT_EQ(r.host->SoundCount(), 1);
  r.host->Pause("test/place");
  r.host->SetSwitch("test/place", "0");
  EXPECT_TRUE(r.IsSilent());
  r.host->Resume("test/place");
  EXPECT_NEAR(r.MeasureLoudness().x, first, first * .05f);
}

TEST(AudioHost, ParametersApplyToCurrentAndFutureSounds) {
  Recorder r;
  r.host->SetGlobalParameter("Speed", 0);
  r.host->Play("test/hum", r.car);
  EXPECT_TRUE(r.IsSilent());
  r.host->SetParameter("test/hum", "Speed", 1);  // without an object, the parameter applies everywhere
  const float full = r.MeasureLoudness().x;
  EXPECT_GT(full, .05f);
  r.host->Stop("test/hum");
  EXPECT_TRUE(r.IsSilent());
  r.host->SetVolume("test/hum", .5f, r.car);
  r.host->Play("test/hum", r.car);
  EXPECT_NEAR(r.MeasureLoudness().x, full / 2, full * .05f);
}

// The same with and without a sound device.
TEST(AudioHost, KnowsWhichSoundsPlay) {
  for (bool isRecording : {false, true}) {
    engine::Reset();
    Recorder r(isRecording);
    Ref<AudioHost> host = r.host;
    host->Play("test/hit", r.car);
    host->Play("test/hum", r.car);
    host->Play("test/hum", r.car);  // a loop only plays once per object
    world::Play(.1);
    EXPECT_EQ(host->SoundCount(), 2);
    EXPECT_TRUE(host->IsActive("test/hit"));
    EXPECT_TRUE(host->IsActive("test/hit", r.car));
    EXPECT_FALSE(host->IsActive("test/hit", r.ears));
    host->Pause("test/hum");
    for (int i = 0; i < 5; ++i) {  // Resume must not restart a finished sound
      world::Play(.3);
      host->Resume("test/hit");
    }
    EXPECT_FALSE(host->IsActive("test/hit"));  // finished
    EXPECT_TRUE(host->IsActive("test/hum"));   // only paused
    host->Play("test/hum", r.car);
    if (isRecording) {
      EXPECT_GT(r.MeasureLoudness().x, .01f);
    }
    Ref<SceneObject> gone = SceneObject::Create("gone");
    gone->Destroy();
    host->Stop("test/hum", gone);
    host->Stop("test/hum", r.ears);
    EXPECT_TRUE(host->IsActive("test/hum"));  // still plays on another object
    host->Stop("test/hum");
    EXPECT_FALSE(host->IsActive("test/hum"));
    for (int i = 0; i < 9; ++i) host->Play("test/hit", r.car);
    world::Frames();
    EXPECT_EQ(host->SoundCount(), isRecording ? 5 : 4);  // four hits, and the hum that is fading out

    host->Play("test/song");
    host->object->SetActive(false);
    host->Play("test/hum");
    host->object->SetActive(true);
    world::Play(.1);
    EXPECT_EQ(host->SoundCount(), 0);
  }
}

TEST(AudioHost, SimultaneousClicksPlayOnce) {
  Recorder r;
  for (int i = 0; i < 3; ++i) r.host->Play("test/hit of a bell");
  EXPECT_EQ(r.host->SoundCount(), 1);
  world::Play(.1);
  r.host->Play("test/hit of a bell");
  EXPECT_EQ(r.host->SoundCount(), 2);
}

// Such as the sounds of a car that scrapes along a wall and reports a hit in each step.
TEST(AudioHost, OnlyHarderHitsAreHeardDuringAHit) {
  Recorder r(false);
  int heard = 0;
  for (float force : {.1f, .1f, .1f, .5f, .1f, .2f, 1.f, .9f}) {
    r.host->Play("test/blow", r.car);
    r.host->SetParameter("test/blow", "force", force, r.car);
    const int before = r.host->SoundCount();
    world::Frames();
    if (r.host->SoundCount() == before) ++heard;
  }
  EXPECT_EQ(heard, 3);
  world::Play(.3);
  r.host->Play("test/blow", r.car);
  world::Frames();
  EXPECT_EQ(r.host->SoundCount(), 4);
}

TEST(AudioHost, LightHitsAreQuiet) {
  Recorder r;
  const auto hear = [&](float force) {
    r.host->Play("test/hit of a car", r.car);
    r.host->SetParameter("test/hit of a car", "force", force, r.car);
    const float heard = r.MeasureLoudness().x;
    world::Play(.6);
    return heard;
  };
  const float hard = hear(1);
  EXPECT_LT(hear(.2f), hard * .7f);
  EXPECT_LT(hear(0), hard * .2f);
}

TEST(AudioHost, GroundSoundsDependOnSurfaceAndForce) {
  Recorder r;
  r.host->Play("test/ground", r.car);
  const auto hear = [&](const char* surface, float force) {
    r.host->SetSwitch("test/ground", surface, r.car);
    r.host->SetParameter("test/ground", "force", force, r.car);
    return r.MeasureLoudness().x;
  };
  const float hard = hear("mud", 1);
  EXPECT_NEAR(hear("mud", 0), hard / 11, hard * .02f);
  EXPECT_NEAR(hear("ice", 1), hard / 2, hard * .05f);
  EXPECT_NEAR(hear("ice", 0), hard / 22, hard * .02f);
}

TEST(AudioHost, EnginesAreHeardWhileTheirBankIsLoaded) {
  Recorder r;
  r.host->Play("test/motor", r.car);
  EXPECT_FALSE(r.host->IsActive("test/motor"));
  r.host->LoadBank("V8", "Engines");
  EXPECT_EQ(r.host->FindPart<AudioContainer>("Engines_V8_motor")->length, 2);
  r.host->Play("test/motor", r.car);
  EXPECT_GT(r.MeasureLoudness().x, .05f);
  r.host->UnloadBank("Engines_V6");  // this bank was never loaded
  EXPECT_GT(r.MeasureLoudness().x, .05f);
  r.host->UnloadBank("Engines_V8");
  EXPECT_TRUE(r.IsSilent());
  EXPECT_FALSE(r.host->FindPart<AudioGroup>("Engines_V8"));
}

// The next samples are generated in each frame, and frames have different durations.
TEST(AudioHost, AnEngineNeverFallsSilent) {
  Recorder r;
  r.host->LoadBank("V8", "Engines");
  r.host->Play("test/motor", r.car);
  world::Play(.2);
  const size_t begin = r.Samples().size();
  for (int i = 0; i < 120; ++i) world::Frames(1, i % 4 ? 1 / 60. : 1 / 30.);
  const std::vector<int16_t> samples = r.Samples();
  int silence = 0, longest = 0;
  for (size_t i = begin; i < samples.size(); i += 2) {
    silence = std::abs(samples[i]) < 100 ? silence + 1 : 0;
    longest = std::max(longest, silence);
  }
  EXPECT_LT(longest, Recording::Rate / 1000);
  world::Frames(1, 1);  // s in which the computer was busy
  EXPECT_GT(r.MeasureLoudness().x, .05f) << "it goes on";
}

// Regression: two engine sounds sounded like two cars, and a car in the air as if its engine were off.
TEST(AudioHost, ACarHasOneEngine) {
  Recorder r;
  r.host->LoadBank("V8", "Engines");
  r.host->Play("test/motor", r.car);
  const float usual = r.MeasureLoudness().x;
  r.host->Play("test/hit of the throttle", r.car);
  EXPECT_NEAR(r.MeasureLoudness().x, usual / 2, usual * .1f);
  world::Play(.2);
  EXPECT_NEAR(r.MeasureLoudness().x, usual, usual * .1f) << "it goes on";

  r.host->Stop("test/motor", r.car);
  EXPECT_FALSE(r.host->IsActive("test/motor", r.car));
  const float after = r.MeasureLoudness().x;
  EXPECT_GT(after, usual * .3f) << "it runs down";
  EXPECT_LT(r.MeasureLoudness().x, after);
  world::Play(2);
  EXPECT_TRUE(r.IsSilent());

  r.host->Play("test/motor", r.car);
  world::Play(.2);
  r.host->Play("test/hit of the throttle", r.car);
  world::Play(.2);
  r.host->Stop("test/motor", r.car);  // the car jumps shortly after a landing
  world::Play(.2);
  EXPECT_GT(r.MeasureLoudness().x, usual * .3f) << "it runs down after what it says now";
  world::Play(2.5);
  EXPECT_TRUE(r.IsSilent());
}

TEST(AudioHost, InSlowMotionCarsSoundDeeper) {
  Recorder r;
  r.host->LoadBank("V8", "Engines");
  const auto wavesOf = [&](const std::string& event, float timeScale) {
    Clock::scale = timeScale;
    r.host->Play(event, r.car);
    world::Play(.5);
    const size_t begin = r.Samples().size();
    world::Play(.5);
    const std::vector<int16_t> samples = r.Samples();
    int waves = 0;
    for (size_t i = begin + 2; i < samples.size(); i += 2) waves += samples[i - 2] < 0 && samples[i] >= 0;
    r.host->Stop(event, r.car);
    r.host->Play("test/hit of the throttle", r.car);  // stops the engine at once
    world::Play(1);
    return waves;
  };
  EXPECT_LT(wavesOf("test/motor", .1f), wavesOf("test/motor", 1) * 3 / 4);
  EXPECT_EQ(wavesOf("test/warning", .1f), wavesOf("test/warning", 1));
}

TEST(AudioHost, AnUnknownEventIsToldOfOnce) {
  Recorder r(false);
  world::CapturedLog log;
  for (int i = 0; i < 3; ++i) {
    r.host->Play("test/never");
    r.host->SetVolume("test/never", 1, r.car);
  }
  EXPECT_EQ(log.lines, std::vector<std::string>{"warning: unknown sound event: test/never"});
}

// ---- engines

TEST(Gearbox, RevolutionsClimbAndFallBackAtEachChange) {
  Gearbox gears;
  int changes = 0, gear = 0;
  for (float speed = 0; speed < .9f; speed += .002f) {
    const float before = gears.Current().revolutions;
    gears.Drive(speed, 0, 1 / 60.f);
    if (gears.Gear() == gear) continue;
    gear = gears.Gear();
    ++changes;
    for (int i = 0; i < 15; ++i) gears.Drive(speed, 0, 1 / 60.f);
    EXPECT_LT(gears.Drive(speed, 0, 1 / 60.f).revolutions, before - .08f);
    for (int i = 0; i < 60; ++i) gears.Drive(speed, 0, 1 / 60.f);
    EXPECT_EQ(gears.Gear(), gear) << "it hunts at " << speed;
  }
  EXPECT_EQ(changes, 6);
  for (int i = 0; i < 200; ++i) gears.Drive(0, 0, 1 / 60.f);
  EXPECT_EQ(gears.Gear(), 0);
}

TEST(Gearbox, RevolutionsRiseWithSpeed) {
  Gearbox gears;
  float slower = 0;
  for (float speed : {.45f, .55f, .65f, .75f, .85f}) {  // a slow bend, an open road, a boost
    for (int i = 0; i < 3 * 60; ++i) gears.Drive(speed, 0, 1 / 60.f);
    float mean = 0;
    for (int i = 0; i < 5 * 60; ++i) mean += gears.Drive(speed, 0, 1 / 60.f).revolutions / (5 * 60);
    EXPECT_GT(mean, slower + .05f) << speed;
    slower = mean;
  }
}

TEST(Gearbox, ADriftIsHeardInItsRevolutions) {
  Gearbox gears;
  int changes = 0;
  const auto mean = [&](float slip) {
    float sum = 0;
    changes = 0;
    for (int i = 0; i < 3 * 60; ++i) {
      const Gearbox::State now = gears.Drive(.6f, slip, 1 / 60.f);
      sum += now.revolutions;
      changes += now.hasShiftedUp;
    }
    return sum / (3 * 60);
  };
  const float before = mean(0), during = mean(.35f);
  EXPECT_GT(during, before + .08f);
  EXPECT_EQ(changes, 0);
  EXPECT_LT(mean(0), during - .08f) << "the wheels grip again";
  EXPECT_EQ(changes, 1);
}

// Regression: the sound went through all gears, one after the other.
TEST(Gearbox, SelectsTheRightGearAfterAJump) {
  Gearbox gears;
  for (int i = 0; i < 120; ++i) gears.Coast(1 / 60.f);
  int changes = 0;
  for (int i = 0; i < 60; ++i) changes += gears.Drive(.65f, 0, 1 / 60.f).hasShiftedUp;
  EXPECT_EQ(changes, 0);
  EXPECT_EQ(gears.Gear(), 5);
}

// As before the start, when the player watches the needle.
TEST(Gearbox, FollowsTheThrottleInNeutral) {
  Gearbox gears;
  const auto rev = [&](float to, float seconds) {
    for (; seconds > 0; seconds -= 1 / 60.f) gears.Rev(to, 1 / 60.f);
    return gears.Current().revolutions;
  };
  EXPECT_NEAR(rev(.1f, .1f), .1f, .01f);
  EXPECT_NEAR(rev(.6f, .3f), .6f, .01f);
  EXPECT_GT(rev(1, .3f), .9f);
  EXPECT_GT(rev(0, .2f), .4f) << "it takes its time to come down";
  EXPECT_LT(rev(0, .6f), .1f);
}

TEST(EngineVoice, AChangeOfGearIsHeardOnce) {
  std::vector<Recording> layers(3);
  for (Recording& loop : layers) loop = {.samples = std::vector<int16_t>(4410, 0), .revolutions = 1200};
  layers[1].blendValue = 1;
  layers[2] = {.samples = std::vector<int16_t>(1000, 5000)};
  EngineVoice voice(layers);
  std::vector<int16_t> heard(2500);
  const auto loudSamples = [&] {
    voice.Fill(heard, 1, 1);
    return std::ranges::count(heard, 5000);
  };
  EXPECT_EQ(loudSamples(), 0);
  voice.PlayShift();
  EXPECT_EQ(loudSamples(), 1000);
  EXPECT_EQ(loudSamples(), 0);
}

TEST(EngineVoice, PitchFollowsTheRevolutions) {
  std::vector<Recording> layers(2);
  for (int i = 0; i < 2; ++i) {  // one wave per engine cycle: 10 and 50 per second
    layers[i].blendValue = float(i);
    layers[i].revolutions = i ? 6000 : 1200;
    const int length = Recording::Rate / (i ? 50 : 10);
    for (int s = 0; s < length; ++s) layers[i].samples.push_back(int16_t(10000 * std::cos(2 * Pi * s / length)));
  }
  for (auto [value, waves] : {std::pair(0.f, 10), {.5f, 30}, {1.f, 50}}) {
    EngineVoice voice(layers);
    std::vector<int16_t> second(Recording::Rate);
    voice.Fill(second, value, 1);
    int count = 0;
    for (size_t i = 1; i < second.size(); ++i) count += second[i - 1] < 0 && second[i] >= 0;
    EXPECT_NEAR(count, waves, 1) << value;
  }
}
