// Barrels, crates and other things that cars can knock over.
#include "content/tracks/PieceModel.h"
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

namespace {
// Three barrels in the way of the player's car, which drives at 40 m/s.
struct BarrelDrive : SteadyDrive {
  static constexpr float barrelHeight = .52f;  // m; just above the ground, on which barrels settle
  std::vector<Ref<SceneObject>> barrels;
  BarrelDrive() {
    for (float z : {60.f, 80.f, 100.f}) barrels.push_back(Add("Track/Things/barrel", {0, barrelHeight, z}));
  }
  static bool IsSleeping(const Ref<SceneObject>& thing) { return thing->Get<SmashableObject>()->IsSleeping(); }
};
constexpr float passingTime = 3.6f;  // s until the car has passed the barrels and they have flown away
}  // namespace

TEST(LooseThings, SleepUntilTheyAreHit) {
  BarrelDrive drive;
  const Ref<SceneObject>& barrel = drive.barrels[0];
  const Ref<SceneObject> crateBesideRoad = drive.Add("Track/Things/crate", {7, .54f, 60});
  const Ref<Animator> rocking = barrel->Add<Animator>();  // some objects rock until they are hit
  drive.Go(.5f, /*speed=*/0);
  EXPECT_TRUE(rocking->IsEnabled());
  EXPECT_NEAR(barrel->Transform()->Position().z, 60, .01f);
  EXPECT_TRUE(drive.IsSleeping(barrel));

  drive.Go(passingTime);
  EXPECT_FALSE(rocking->IsEnabled()) << "the rocking animation still holds the barrel";
  EXPECT_GT(barrel->Transform()->Position().z, 70);
  EXPECT_TRUE(drive.IsSleeping(crateBesideRoad));
}

TEST(LooseThings, FlyWithASoundAndEarnPoints) {
  KovraAudio::AudioManager::Initialize();
  BarrelDrive drive;
  float maxHeight = 0;  // m; the greatest height of any barrel
  bool isHeard = false;
  for (float time = 0; time < passingTime; time += float(world::frameTime)) {
    drive.Go(float(world::frameTime));
    for (const auto& barrel : drive.barrels) maxHeight = std::max(maxHeight, barrel->Transform()->Position().y);
    isHeard |= Data_Audio::sounds().CarCollisionBarrel()->IsPlaying();
  }
  EXPECT_GT(maxHeight, 1);
  EXPECT_TRUE(isHeard);
  EXPECT_FALSE(Data_Audio::sounds().CarCollisionBox()->IsPlaying()) << "this is the sound of crates";
  EXPECT_GT(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().Destruction()), 0);
  EXPECT_GT(drive.player->Handling()->VelocityMagnitude(), 35) << "the collisions cost speed";
}

TEST(LooseThings, ComeToRestOnTheGround) {
  BarrelDrive drive;
  drive.Go(passingTime + 5);  // barrels that still fly far behind the player are put on the ground
  for (const auto& barrel : drive.barrels) {
    EXPECT_TRUE(drive.IsSleeping(barrel));
    EXPECT_NEAR(barrel->Transform()->Position().y, .45f, .15f);  // upright, on its side or its edge
  }
}

TEST(LooseThings, AreHitWhereverAPhysicsStepEnds) {
  SteadyDrive drive;
  drive.Go(.5f);
  // The car moves .8 m in a physics step. Barrels at all distances within one step are hit at all depths.
  for (float ahead = 12; ahead < 12.8f; ahead += .05f) {
    const float z = drive.Position().z + ahead;
    const Ref<SceneObject> barrel = drive.Add("Track/Things/barrel", {0, BarrelDrive::barrelHeight, z});
    drive.Go(.5f);
    EXPECT_GT(barrel->Transform()->Position().z, z + 3) << ahead;
    barrel->Destroy();
  }
}

// Returns the objects that stand on a piece of road. quality: 1 for low, 3 for high
static std::vector<Ref<SmashableObject>> LooseThingsOn(const std::string& piece, int quality) {
  const std::string path = "Track/LooseThings" + std::to_string(quality) + "/" + piece;
  return Resources::Load<SceneObject>(path)->All<SmashableObject>(Scope::Descendants, Inactive::Include);
}

TEST(LooseThings, LeaveTheRoadFree) {
  constexpr float minOffset = 5;  // m from the centre of the road
  int things = 0;
  for (const char* area : {"LA_RVR", "LA_DTN", "LA_QRY", "LA_DKS", "LA_IND", "SI_MTN"})
    for (const char* shape : {"_straight_A", "_bendLeft_B", "_S_C", "_crest_A"}) {
      const std::string name = std::string("trackPiece_") + area + shape;
      for (const Ref<SmashableObject>& thing : LooseThingsOn(name, /*quality=*/3)) {
        const Vector3 position = PositionOf(*thing);
        const float offset = std::abs(position.x - content::LoadPiece(name).PositionAt(position.z, 0).x);
        EXPECT_GT(offset, minOffset) << name << " " << thing->object->name;
        ++things;
      }
    }
  EXPECT_GT(things, 100);
}

// Both branches of a fork are as wide as a road, so things that keep their usual distance from the middle would stand in one of
// them.
TEST(LooseThings, StandAtTheOuterEdgesOfForks) {
  constexpr float verge = 3.5f;  // m from the road's edge
  int things = 0;
  for (const char* area : {"LA_RVR", "LA_DTN", "LA_QRY", "LA_DKS", "LA_IND"})
    for (const int quality : {1, 2, 3}) {
      const std::string name = std::string("trackPiece_") + area + "_fork_A";
      const content::Piece& piece = content::LoadPiece(name);
      for (const Ref<SmashableObject>& thing : LooseThingsOn(name, quality)) {
        const Vector3 position = PositionOf(*thing);
        const size_t step = size_t(position.z / content::Piece::edgeStep);  // edges are stored at these intervals
        const float toEdge = std::min(position.x - piece.leftEdge[step].x, piece.rightEdge[step].x - position.x);
        EXPECT_LT(toEdge, verge) << name << " " << thing->object->name;
        ++things;
      }
    }
  EXPECT_GT(things, 30);
}
