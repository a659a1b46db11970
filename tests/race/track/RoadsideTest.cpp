// Decoration beside the road, some of which exists only near the player.
#include "content/tracks/Choices.h"
#include "content/tracks/PieceModel.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/storage/Resources.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/traffic/CivilianCar.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/track/SteadyDrive.h"

using namespace engine;
using namespace KovraEngine;

// Things appear 500 m ahead of the player, and disappear 250 m behind.
TEST(Roadside, OneChoiceExistsOnlyNearThePlayer) {
  constexpr float pieceZ = 600;
  SteadyDrive drive;
  const Ref<SceneObject> piece = SceneObject::Create("piece", drive.level->object);
  piece->Transform()->SetPosition({0, 0, pieceZ});
  content::Choices choices(*piece, "things");
  for (const char* name : {"one", "other"})  // each choice has two lorries
    choices.Add(name)->things = {{"Track/Lorry", {9, 0, 0}}, {"Track/ArmyLorry", {9, 0, 8}}};
  const auto countLorriesWithPlayerAt = [&](float z) {
    drive.player->object->Transform()->SetPosition({0, .3f, z});
    drive.Go(.1f);
    return piece->All<CivilianCar>(Scope::Descendants).size();
  };
  EXPECT_EQ(countLorriesWithPlayerAt(pieceZ - 560), 0u);
  EXPECT_EQ(countLorriesWithPlayerAt(pieceZ - 400), 2u);
  EXPECT_EQ(countLorriesWithPlayerAt(pieceZ + 100), 2u);

  // Moves a lorry along the road, as if the player had pushed it there.
  const Ref<CivilianCar> pushed = piece->Get<CivilianCar>(Scope::Descendants);
  const float pushedZ = pieceZ + 310;
  pushed->object->Transform()->SetPosition({9, 0, pushedZ});
  EXPECT_EQ(countLorriesWithPlayerAt(pieceZ + 300), 1u) << "only the pushed one should remain";
  EXPECT_EQ(countLorriesWithPlayerAt(pushedZ + 190), 1u) << "it disappears while the camera may still look back at it";
  EXPECT_EQ(countLorriesWithPlayerAt(pushedZ + 290), 0u);
}

TEST(Roadside, TheChoiceOfThingsDependsOnlyOnTheSeed) {
  RaceBench bench;
  bench.level->trackManager = SceneObject::Create("track", bench.level->object)->Add<TrackManager>();
  // Returns the names of the choices on twenty pieces of road.
  const auto choicesWithSeed = [&](int seed) {
    bench.level->trackManager->SetSeed(seed);
    std::vector<std::string> names;
    for (float z = 0; z < 4000; z += 200) {
      const Ref<SceneObject> piece = SceneObject::Create("piece", bench.level->object);
      piece->Transform()->SetPosition({0, 0, z});
      content::Choices choices(*piece, "standing traffic");
      for (const char* name : {"1", "2", "3", "4"}) choices.Add(name);
      world::Frames();
      for (const auto& choice : piece->Child("standing traffic")->Children())
        if (choice->IsSwitchedOn()) names.push_back(choice->name);
    }
    return names;
  };
  const std::vector<std::string> first = choicesWithSeed(5);
  EXPECT_EQ(first.size(), 20u);
  EXPECT_EQ(choicesWithSeed(5), first);
  EXPECT_NE(choicesWithSeed(6), first);
  for (const char* name : {"1", "2", "3", "4"}) EXPECT_THAT(first, testing::Contains(name));
}

TEST(Roadside, AWaypointRingDisappearsOnceThePlayerHasPassed) {
  SteadyDrive drive;
  // The ring is made for a crest, so it is lowered to the flat road.
  const Ref<SceneObject> ring = drive.Add("Track/waypoint/trackPiece_SI_MTN_crest_A", {0, -5, 0})->Child("waypoint");
  const float ringZ = ring->Transform()->Position().z;
  drive.Go(1);
  ASSERT_LT(drive.Position().z, ringZ - 10);
  EXPECT_TRUE(ring->IsActive());
  for (int i = 0; i < 200 && drive.Position().z < ringZ + 5; ++i) drive.Go(.02f);
  EXPECT_FALSE(ring->IsActive());
}

TEST(Roadside, FireBowlsFollowUnevenGround) {
  constexpr float flameHeight = 1.8f;  // m above the ground
  const Ref<SceneObject> fires = Resources::Load<SceneObject>("Track/Inferno/trackPiece_LA_QRY_crest_A");
  EXPECT_TRUE(fires->All<GroundAlign>(Scope::Descendants, Inactive::Include).empty()) << "it is only for building the template";
  for (const Ref<ParticleSystem>& fire : fires->All<ParticleSystem>(Scope::Descendants, Inactive::Include)) {
    const Vector3 position = fire->object->Transform()->Position();
    const auto ground = content::GroundAt("trackPiece_LA_QRY_crest_A", position);
    ASSERT_TRUE(ground);
    EXPECT_NEAR(position.y - ground->position.y, flameHeight, .05f);
  }
}

// ---- radio masts
// Two races of the Siberian series lead to a radio mast. Bunkers have no masts, since they are below ground.

TEST(Roadside, ARadioMastStandsBesideTurretsAboveGround) {
  constexpr const char* mast = "Mast(Clone)";  // the name of a copy of the template "Mast"
  EXPECT_TRUE(Resources::Load<SceneObject>("Track/turrets/trackPiece_SI_MTN_straight_A")->Child(mast));
  EXPECT_FALSE(Resources::Load<SceneObject>("Track/turrets/trackPiece_SI_BNK_straight_A")->Child(mast));
}

TEST(Roadside, ARadioMastStandsAtDestinationsAboveGround) {
  const auto hasMastBehindFinish = [](content::Area area) {
    const auto end = Resources::Load<SceneObject>("Development/Trackpieces/" + content::PostrollOf(area));
    return std::ranges::any_of(end->All<FilledWhenNear>(Scope::Descendants, Inactive::Include), [](const auto& place) {
      return std::ranges::find(place->things, "Track/Mast", &FilledWhenNear::Thing::path) != place->things.end();
    });
  };
  EXPECT_TRUE(hasMastBehindFinish(content::Area::Mountain));
  EXPECT_FALSE(hasMastBehindFinish(content::Area::Bunker));
}
