// Tests of where sounds are heard: on which side, from how far, and in which place.
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

struct AudioPlacesTest : AudioTest {
  // x points right, z ahead, in m from the origin, where the listener is.
  void PutCarAt(float x, float z) { car->Transform()->SetPosition({x, 0, z}); }
};

// ---- sides

TEST_F(AudioPlacesTest, ASoundComesFromTheSideOfItsObject) {
  host->Play("test/song", car);
  PutCarAt(-20, 0);
  const Vector2 onTheLeft = MeasureLoudness();  // x: left channel, y: right channel
  EXPECT_GT(onTheLeft.x, onTheLeft.y * 2);
  PutCarAt(0, 80);
  const Vector2 ahead = MeasureLoudness();
  EXPECT_NEAR(ahead.x, ahead.y, .002f);
}

TEST_F(AudioPlacesTest, TheSideDependsOnTheListener) {
  host->Play("test/song", car);
  PutCarAt(0, 80);
  listener->Transform()->SetPosition({20, 0, 80});
  const Vector2 onTheLeft = MeasureLoudness();
  EXPECT_GT(onTheLeft.x, onTheLeft.y * 2);
}

TEST_F(AudioPlacesTest, WindComesFromBothSides) {
  PutCarAt(-5, 0);
  host->Play("test/wind", car);
  const Vector2 loudness = MeasureLoudness();
  EXPECT_NEAR(loudness.x, loudness.y, loudness.x * .1f);
}

// ---- distances

TEST_F(AudioPlacesTest, DistantSoundsAreSofter) {
  for (const std::string event : {"test/song", "test/wind"}) {
    host->Play(event, car);
    PutCarAt(0, 20);
    const float near = Volume();
    PutCarAt(0, 80);
    EXPECT_LT(Volume(), near * .5f) << event;
    host->Stop(event);
  }
}

TEST_F(AudioPlacesTest, LargeObjectsAreHeardFromFarAway) {
  PutCarAt(0, 80);
  host->Play("test/song", car);
  const float usual = Volume();
  host->Stop("test/song");
  host->Play("test/thunder", car);
  EXPECT_GT(Volume(), usual * 4);
}

// ---- ambience. The second place is half as loud as the first one.

TEST_F(AudioPlacesTest, AmbienceChangesWithThePlace) {
  host->SetSwitch("test/place", "0");
  host->Play("test/place");
  const float first = Volume();
  host->SetSwitch("test/place", "1");
  EXPECT_NEAR(Volume(), first / 2, first * .05f);
  EXPECT_EQ(host->SoundCount(), 1) << "the ambience of the first place still plays";
}

TEST_F(AudioPlacesTest, PausedAmbienceContinuesWithTheNewPlace) {
  host->SetSwitch("test/place", "0");
  host->Play("test/place");
  const float first = Volume();
  host->Pause("test/place");
  host->SetSwitch("test/place", "1");
  EXPECT_TRUE(IsSilent());
  host->Resume("test/place");
  EXPECT_NEAR(Volume(), first / 2, first * .05f);
}
