// Barrels, crates and other things that cars can knock over.
#include "content/tracks/PieceTemplates.h"
#include "engine/animation/Animator.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/track/SmashableObject.h"
#include "tests/race/track/SteadyDrive.h"

using namespace engine;
using namespace KovraEngine;

TEST(LooseThings, FlyAndEarnPointsOnlyWhenHit) {
  KovraAudio::AudioManager::Initialize();
  SteadyDrive drive;
  std::vector<Ref<SceneObject>> barrels;  // in the car's way
  for (float z : {60.f, 80.f, 100.f}) barrels.push_back(drive.Add("Track/Things/barrel", {0, .52f, z}));
  const Ref<SceneObject> crateBesideRoad = drive.Add("Track/Things/crate", {7, .54f, 60});
  const Ref<Animator> rocking = barrels[0]->Add<Animator>();
  drive.Go(.5f, 0);
  EXPECT_TRUE(rocking->IsEnabled());
  EXPECT_NEAR(barrels[0]->Transform()->Position().z, 60, .01f);
  EXPECT_TRUE(barrels[0]->Get<SmashableObject>()->IsSleeping());

  float maxHeight = 0;  // m; the greatest height of any barrel
  bool isHeard = false;
  for (int i = 0; i < 180; ++i) {
    drive.Go(.02f);
    for (const auto& barrel : barrels) maxHeight = std::max(maxHeight, barrel->Transform()->Position().y);
    isHeard |= Data_Audio::sounds().CarCollisionBarrel()->IsPlaying();
  }
  EXPECT_GT(maxHeight, 1);
  EXPECT_TRUE(isHeard);
  EXPECT_FALSE(Data_Audio::sounds().CarCollisionBox()->IsPlaying());
  EXPECT_GT(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().Destruction()), 0);
  EXPECT_GT(barrels[0]->Transform()->Position().z, 70);
  EXPECT_FALSE(rocking->IsEnabled()) << "the rocking animation still holds the barrel";
  EXPECT_TRUE(crateBesideRoad->Get<SmashableObject>()->IsSleeping());
  EXPECT_GT(drive.player->Handling()->VelocityMagnitude(), 35);  // the collisions cost no speed

  drive.Go(5);  // debris that is still flying far behind the player is put on the ground
  for (const auto& barrel : barrels) {
    EXPECT_TRUE(barrel->Get<SmashableObject>()->IsSleeping());
    EXPECT_NEAR(barrel->Transform()->Position().y, .45f, .15f);  // upright, on its side or its edge
  }
}

TEST(LooseThings, AreHitAtAnyPenetrationDepth) {
  SteadyDrive drive;
  drive.Go(.5f);
  for (float ahead = 12; ahead < 12.8f; ahead += .05f) {  // m; the car moves .8 m in a step
    const float z = drive.Position().z + ahead;
    const Ref<SceneObject> barrel = drive.Add("Track/Things/barrel", {0, .52f, z});
    drive.Go(.5f);
    EXPECT_GT(barrel->Transform()->Position().z, z + 3) << ahead;
    barrel->Destroy();
  }
}

TEST(LooseThings, LeaveTheRoadFree) {
  int things = 0;
  for (const char* area : {"LA_RVR", "LA_DTN", "LA_QRY", "LA_DKS", "LA_IND", "SI_MTN"})
    for (const char* shape : {"_straight_A", "_bendLeft_B", "_S_C", "_crest_A"}) {
      const std::string name = std::string("trackPiece_") + area + shape;
      for (const auto& thing :
          Resources::Load<SceneObject>("Track/LooseThings3/" + name)->All<SmashableObject>(Scope::Descendants, Inactive::Include)) {
        const Vector3 position = PositionOf(*thing);
        EXPECT_GT(std::abs(position.x - content::ModelOf(name).PositionAt(position.z, 0).x), 5)
            << name << " " << thing->object->name;
        ++things;
      }
    }
  EXPECT_GT(things, 100);
}
