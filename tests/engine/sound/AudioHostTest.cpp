// Tests of which sounds play: when they begin, continue and end.
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

// ---- with and without a sound device

struct PlayingTest : AudioTest, testing::WithParamInterface<SoundDevice> {
  PlayingTest() : AudioTest(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Device, PlayingTest, testing::Values(SoundDevice::Recorded, SoundDevice::Missing));

TEST_P(PlayingTest, ALoopPlaysOncePerObject) {
  host->Play("test/hum", car);
  host->Play("test/hum", car);
  world::Play(.1);
  EXPECT_EQ(host->SoundCount(), 1);
}

TEST_P(PlayingTest, SoundsBelongToTheirObject) {
  host->Play("test/hum", car);
  EXPECT_TRUE(host->IsActive("test/hum")) << "on any object";
  EXPECT_TRUE(host->IsActive("test/hum", car));
  EXPECT_FALSE(host->IsActive("test/hum", listener));
}

TEST_P(PlayingTest, StoppingASoundOnAnotherObjectDoesNothing) {
  const Ref<SceneObject> destroyed = SceneObject::Create("destroyed");
  destroyed->Destroy();
  host->Play("test/hum", car);
  host->Stop("test/hum", listener);
  host->Stop("test/hum", destroyed);  // stops nothing: only null stands for all objects, a destroyed object doesn't
  EXPECT_TRUE(host->IsActive("test/hum", car));
  host->Stop("test/hum");
  EXPECT_FALSE(host->IsActive("test/hum", car));
}

TEST_P(PlayingTest, ResumeDoesntRestartAFinishedSound) {
  host->Play("test/hit", car);
  for (int i = 0; i < 5; ++i) {
    world::Play(.3);
    host->Resume("test/hit");
  }
  EXPECT_FALSE(host->IsActive("test/hit"));
}

TEST_P(PlayingTest, APausedLoopContinuesWhenItIsPlayedAgain) {
  host->Play("test/hum", car);
  host->Pause("test/hum");
  world::Play(.5);
  EXPECT_TRUE(host->IsActive("test/hum"));
  host->Play("test/hum", car);
  EXPECT_EQ(host->SoundCount(), 1);
  const bool isRecorded = GetParam() == SoundDevice::Recorded;
  if (isRecorded) {
    EXPECT_FALSE(IsSilent());
  }
}

TEST_P(PlayingTest, AnObjectMakesFourSoundsOfAnEventAtMost) {
  for (int i = 0; i < 9; ++i) host->Play("test/hit", car);
  world::Frames();
  EXPECT_EQ(host->SoundCount(), 4);
}

TEST_P(PlayingTest, ADisabledHostForgetsItsSoundsAndIgnoresCalls) {
  host->Play("test/song");
  host->object->SetActive(false);
  host->Play("test/hum");
  host->object->SetActive(true);
  world::Play(.1);
  EXPECT_EQ(host->SoundCount(), 0);
}

// ---- clicks and hits

TEST_F(AudioTest, SimultaneousInterfaceSoundsPlayOnce) {
  for (int i = 0; i < 3; ++i) host->Play("test/bell");
  EXPECT_EQ(host->SoundCount(), 1);
  world::Play(.1);
  host->Play("test/bell");
  EXPECT_EQ(host->SoundCount(), 2);
}

// A car that scrapes along a wall reports a hit in each physics step.
struct ScrapingTest : SilentAudioTest {
  // Reports a hit, and returns true if it is played.
  bool Hit(float force) {
    const int soundsBefore = host->SoundCount();
    host->Play("test/crash", car);
    host->SetParameter("test/crash", "force", force, car);
    world::Frames();
    return host->SoundCount() > soundsBefore;
  }
};

TEST_F(ScrapingTest, OnlyHarderHitsPlayDuringAHit) {
  std::vector<float> playedForces;
  for (const float force : {.1f, .1f, .1f, .5f, .1f, .2f, 1.f, .9f})
    if (Hit(force)) playedForces.push_back(force);
  EXPECT_EQ(playedForces, (std::vector{.1f, .5f, 1.f}));
}

TEST_F(ScrapingTest, LighterHitsPlayAgainAfterAMoment) {
  EXPECT_TRUE(Hit(1));
  EXPECT_FALSE(Hit(.5f));
  world::Play(.3);
  EXPECT_TRUE(Hit(.5f));
}

// ---- the sound device

// Replaces the OpenAL function that reports whether the device is connected, since tests can't unplug one.
static bool isUnplugged = false;
extern "C" void alcGetIntegerv(ALCdevice*, ALCenum, ALCsizei, ALCint* isConnected) { *isConnected = !isUnplugged; }

TEST_F(AudioTest, LoopsContinueAfterTheDeviceIsLostAndShortSoundsEnd) {
  host->Play("test/song");
  host->Play("test/hit");
  world::Play(.2);
  EXPECT_EQ(host->SoundCount(), 2);
  isUnplugged = true;
  world::Frames();  // notices the loss, and opens the device again
  isUnplugged = false;
  world::Frames(2);
  EXPECT_EQ(host->SoundCount(), 1);
  EXPECT_TRUE(host->IsActive("test/song"));
  EXPECT_FALSE(IsSilent());
}

// ---- names

TEST_F(SilentAudioTest, UnknownEventsAreLoggedOnce) {
  world::CapturedLog log;
  for (int i = 0; i < 3; ++i) {
    host->Play("test/never");
    host->SetVolume("test/never", 1, car);
  }
  EXPECT_EQ(log.lines, std::vector<std::string>{"warning: unknown sound event: test/never"});
}
