// Tests of how the volume, the parameters and the switch of an event change its sounds.
#include "tests/engine/sound/TestSounds.h"
using namespace engine;

// The volume of "test/hum" follows the parameter "Speed".

TEST_F(AudioTest, GlobalParametersApplyToEveryEventThatUsesThem) {
  host->SetGlobalParameter("Speed", 0);
  host->Play("test/hum", car);
  EXPECT_TRUE(IsSilent());
  // The loop is already playing, so the new value has to reach a running sound.
  host->SetGlobalParameter("Speed", 1);
  EXPECT_GT(Volume(), .05f);
}

TEST_F(AudioTest, ParametersWithoutAnObjectApplyToAllObjects) {
  host->Play("test/hum", car);
  // Without an object as the last argument, the value also applies to the sound on the car.
  host->SetParameter("test/hum", "Speed", 0);
  EXPECT_TRUE(IsSilent());
}

TEST_F(AudioTest, ParametersAndVolumeOfAnObjectApplyToItsLaterSounds) {
  // Nothing plays on the car yet, so the value must be remembered until Play.
  host->SetParameter("test/hum", "Speed", 1, car);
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
  // Sets both surface and force on the sound that is already playing, so no result depends on the
  // call before.
  const auto volumeOn = [&](const char* surface, float force) {
    host->SetSwitch("test/ground", surface, car);
    host->SetParameter("test/ground", "force", force, car);
    return Volume();
  };
  const float hard = volumeOn("mud", 1);
  EXPECT_NEAR(volumeOn("mud", 0), hard * lightImpact, hard * .02f);
  EXPECT_NEAR(volumeOn("ice", 1), hard / 2, hard * .05f) << "ice is half as loud as mud";
  // Both factors multiply: half for ice, and lightImpact for a force of 0.
  EXPECT_NEAR(volumeOn("ice", 0), hard / 2 * lightImpact, hard * .02f);
}

TEST_F(AudioTest, LightCrashesAreSoft) {
  const auto volumeOfCrash = [&](float force) {
    host->Play("test/crash", car);
    // The force follows Play, but still has to shape the crash that has just begun.
    host->SetParameter("test/crash", "force", force, car);
    const float volume = Volume();
    // A lighter crash isn't played during a harder one, so the next call would otherwise measure
    // the wrong sound.
    world::Play(.6);  // until the sound has ended
    return volume;
  };
  const float hard = volumeOfCrash(1);
  EXPECT_LT(volumeOfCrash(.2f), hard * .7f);
  EXPECT_LT(volumeOfCrash(0), hard * .2f);
}
