#include "tests/engine/sound/TestSounds.h"
using namespace engine;

// Replaces the OpenAL function that reports whether the device is connected, since tests can't unplug one.
static bool isUnplugged = false;
extern "C" void alcGetIntegerv(ALCdevice*, ALCenum, ALCsizei, ALCint* isConnected) { *isConnected = !isUnplugged; }

// ---- places

TEST_F(AudioTest, ASoundComesFromTheSideOfItsObject) {
  EXPECT_TRUE(IsSilent());
  car->Transform()->SetPosition({-20, 0, 0});
  host->Play("test/song", car);
  const Vector2 volume = MeasureLoudness();
  EXPECT_GT(volume.x, volume.y * 2);

  car->Transform()->SetPosition({0, 0, 80});
  const Vector2 ahead = MeasureLoudness();
  EXPECT_NEAR(ahead.x, ahead.y, .002f);
  listener->Transform()->SetPosition({20, 0, 80});  // now the car is on the left again
  EXPECT_GT(MeasureLoudness().x, MeasureLoudness().y * 2);
  car->Destroy();
  EXPECT_TRUE(IsSilent());
}

TEST_F(AudioTest, DistantSoundsAreSofterExceptForLargeObjects) {
  car->Transform()->SetPosition({0, 0, 20});
  host->Play("test/song", car);
  const float near = Volume();
  car->Transform()->SetPosition({0, 0, 80});
  const float far = Volume();
  EXPECT_LT(far, near * .5f);
  host->Stop("test/song");
  host->Play("test/thunder", car);
  EXPECT_GT(Volume(), far * 4);
}

TEST_F(AudioTest, WindComesFromBothSidesAndOnlyNearItsCar) {
  car->Transform()->SetPosition({-5, 0, 0});
  host->Play("test/wind", car);
  const Vector2 near = MeasureLoudness();
  EXPECT_NEAR(near.x, near.y, near.x * .1f);
  car->Transform()->SetPosition({-90, 0, 0});
  EXPECT_LT(Volume(), near.x * .2f);
}

TEST_F(AudioTest, AmbienceFadesWhenItsPlaceChanges) {
  host->SetSwitch("test/place", "0");
  host->Play("test/place");
  const float first = Volume();
  host->SetSwitch("test/place", "1");  // the second place is half as loud
  EXPECT_NEAR(Volume(), first / 2, first * .05f);
  EXPECT_EQ(host->SoundCount(), 1);
  host->Pause("test/place");
  host->SetSwitch("test/place", "0");
  EXPECT_TRUE(IsSilent());
  host->Resume("test/place");
  EXPECT_NEAR(Volume(), first, first * .05f);
}

// ---- controls

TEST_F(AudioTest, ParametersApplyToCurrentAndLaterSounds) {
  host->SetGlobalParameter("Speed", 0);
  host->Play("test/hum", car);
  EXPECT_TRUE(IsSilent());
  host->SetParameter("test/hum", "Speed", 1);  // without an object, the parameter changes on all objects
  EXPECT_GT(Volume(), .05f);
  host->Stop("test/hum");
  EXPECT_TRUE(IsSilent());
  host->Play("test/hum", car);
  EXPECT_GT(Volume(), .05f);
}

TEST_F(AudioTest, VolumeOfAnObjectAppliesToItsLaterSounds) {
  host->SetParameter("test/hum", "Speed", 1);
  host->Play("test/hum", car);
  const float full = Volume();
  host->Stop("test/hum");
  EXPECT_TRUE(IsSilent());
  host->SetVolume("test/hum", .5f, car);
  host->Play("test/hum", car);
  EXPECT_NEAR(Volume(), full / 2, full * .05f);
}

TEST_F(AudioTest, GroundSoundsDependOnSurfaceAndForce) {
  host->Play("test/ground", car);
  const auto hear = [&](const char* surface, float force) {
    host->SetSwitch("test/ground", surface, car);
    host->SetParameter("test/ground", "force", force, car);
    return Volume();
  };
  const float hard = hear("mud", 1);
  EXPECT_NEAR(hear("mud", 0), hard * lightContact, hard * .02f);  // see TestSounds.h
  EXPECT_NEAR(hear("ice", 1), hard / 2, hard * .05f);
  EXPECT_NEAR(hear("ice", 0), hard * lightContact / 2, hard * .02f);
}

TEST_F(AudioTest, LightHitsAreSoft) {
  const auto hear = [&](float force) {
    host->Play("test/hit of a car", car);
    host->SetParameter("test/hit of a car", "force", force, car);
    const float heard = Volume();
    world::Play(.6);
    return heard;
  };
  const float hard = hear(1);
  EXPECT_LT(hear(.2f), hard * .7f);
  EXPECT_LT(hear(0), hard * .2f);
}

// ---- which sounds play, with and without a sound device

struct PlayingTest : AudioTest, testing::WithParamInterface<bool> {
  PlayingTest() : AudioTest(/*hasDevice=*/GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Device, PlayingTest, testing::Bool());

TEST_P(PlayingTest, ALoopPlaysOncePerObject) {
  host->Play("test/hum", car);
  host->Play("test/hum", car);
  world::Play(.1);
  EXPECT_EQ(host->SoundCount(), 1);
}

TEST_P(PlayingTest, SoundsBelongToTheirObject) {
  host->Play("test/hum", car);
  EXPECT_TRUE(host->IsActive("test/hum"));
  EXPECT_TRUE(host->IsActive("test/hum", car));
  EXPECT_FALSE(host->IsActive("test/hum", listener));

  const Ref<SceneObject> destroyed = SceneObject::Create("destroyed");
  destroyed->Destroy();
  host->Stop("test/hum", listener);
  host->Stop("test/hum", destroyed);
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
  host->SetParameter("test/hum", "Speed", 1);
  host->Play("test/hum", car);
  host->Pause("test/hum");
  world::Play(.5);
  EXPECT_TRUE(host->IsActive("test/hum"));
  host->Play("test/hum", car);
  EXPECT_EQ(host->SoundCount(), 1);
  const bool hasDevice = GetParam();
  if (hasDevice) {
    EXPECT_GT(Volume(), .01f);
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

TEST_F(AudioTest, LoopsContinueAfterTheDeviceIsLostAndShortSoundsEnd) {
  host->Play("test/song");
  host->Play("test/hit");
  MeasureLoudness();
  EXPECT_EQ(host->SoundCount(), 2);
  isUnplugged = true;
  world::Frames();
  isUnplugged = false;
  world::Frames(2);
  EXPECT_EQ(host->SoundCount(), 1);
  EXPECT_TRUE(host->IsActive("test/song"));
  EXPECT_FALSE(IsSilent());
}

TEST_F(AudioTest, SimultaneousInterfaceSoundsPlayOnce) {
  for (int i = 0; i < 3; ++i) host->Play("test/hit of a bell");
  EXPECT_EQ(host->SoundCount(), 1);
  world::Play(.1);
  host->Play("test/hit of a bell");
  EXPECT_EQ(host->SoundCount(), 2);
}

struct SilentAudioTest : AudioTest {  // without a sound device
  SilentAudioTest() : AudioTest(/*hasDevice=*/false) {}
};

// A car that scrapes along a wall reports a hit in each physics step.
TEST_F(SilentAudioTest, OnlyHarderHitsPlayDuringAHit) {
  int playedHits = 0;
  for (float force : {.1f, .1f, .1f, .5f, .1f, .2f, 1.f, .9f}) {
    host->Play("test/blow", car);
    host->SetParameter("test/blow", "force", force, car);
    const int before = host->SoundCount();
    world::Frames();
    const bool isPlayed = host->SoundCount() == before;  // a weaker hit is dropped in the next frame
    if (isPlayed) ++playedHits;
  }
  EXPECT_EQ(playedHits, 3) << "not those of .1, .5 and 1";

  world::Play(.3);  // the hit is over
  host->Play("test/blow", car);
  world::Frames();
  EXPECT_EQ(host->SoundCount(), 3 + 1) << "the earlier ones have ended already";
}

TEST_F(SilentAudioTest, UnknownEventsAreLoggedOnce) {
  world::CapturedLog log;
  for (int i = 0; i < 3; ++i) {
    host->Play("test/never");
    host->SetVolume("test/never", 1, car);
  }
  EXPECT_EQ(log.lines, std::vector<std::string>{"warning: unknown sound event: test/never"});
}

// ---- banks

TEST_F(SilentAudioTest, LoadingABankUnloadsThePreviousOne) {
  host->LoadBank("V6", "Engines");
  host->LoadBank("V8", "Engines");
  EXPECT_FALSE(host->FindPart<AudioGroup>("Engines_V6"));
  EXPECT_TRUE(host->FindPart<AudioGroup>("Engines_V8"));
  host->UnloadBank("Engines_V8");
  EXPECT_FALSE(host->FindPart<AudioGroup>("Engines_V8"));
}

// ---- songs

TEST_F(AudioTest, SongsPlayInTurn) {
  const auto playNext = [&] {
    host->Stop("test/medley");
    EXPECT_TRUE(IsSilent());
    host->Play("test/medley");
    return Volume();
  };
  const float first = playNext();
  const float second = playNext();
  EXPECT_NEAR(second, first / 2, first * .05f);
  EXPECT_NEAR(playNext(), first, first * .05f);
}

TEST_F(AudioTest, TheNextSongFollowsUnlessTheMusicIsStopped) {
  host->Play("test/medley");
  const float first = Volume();
  world::Play(20);  // each song lasts 20 s
  EXPECT_NEAR(Volume(), first / 2, first * .05f);
  world::Play(19);  // to just before the end of the second song
  host->Stop("test/medley");
  world::Play(2);
  EXPECT_TRUE(IsSilent());
}

// The introduction of "test/march" is a tenth as loud as the rest. The cue ends it, and works again in the next race.
TEST_F(AudioTest, ASongStaysInItsIntroductionUntilItsCue) {
  host->Play("test/song");
  const float usual = Volume();
  host->Stop("test/song");
  host->Play("test/march");
  for (int race = 0; race < 2; ++race) {
    host->SetParameter("test/march", "cue", 0);
    world::Play(2.5);
    EXPECT_NEAR(Volume(), usual / 10, usual * .02f) << race;
    host->SetParameter("test/march", "cue", 1);
    EXPECT_NEAR(Volume(), usual, usual * .05f) << race;
  }
}

TEST_F(AudioTest, SongsAreUnloadedUntilTheirNextTurn) {
  firstSongCreations = 0;
  for (int song = 0; song < 4; ++song) {
    host->Play("test/album");
    EXPECT_FALSE(IsSilent());
    host->Stop("test/album");
    EXPECT_TRUE(IsSilent());
  }
  EXPECT_EQ(firstSongCreations, 2) << "the first song wasn't freed, or not created again";
}
