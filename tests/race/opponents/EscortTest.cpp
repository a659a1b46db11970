#include "game/race/opponents/AIEscort.h"
#include "tests/race/Driven.h"

using namespace engine;
using namespace KovraEngine;

TEST(Escort, LeadsTheWayAlsoOfWhoeverDrivesWell) {
  SheetRace whole(SheetRace::Named("HeroEscort_Round_02_Race01"));
  ASSERT_TRUE(whole.StartByHand(3));
  int before = 0, frames = 0;
  DriveToTheEnd(whole, SkillNamed("practised"), 25, [&] {
    for (const Ref<AIEscort>& scout : SceneObject::AllInScenes<AIEscort>()) {
      const float lead = scout->Car->TrackProgressVal() - whole.Player().TrackProgressVal();
      ++frames;
      before += lead > 0 && lead < 100;
    }
  });
  ASSERT_GT(frames, 0);
  EXPECT_GT(before, .6f * float(frames));
}
