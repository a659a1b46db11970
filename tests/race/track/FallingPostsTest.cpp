// Lamps, trees and bollards on the pavement, which give way to the player's car.
#include "content/tracks/Pieces.h"
#include "engine/render/Material.h"
#include "game/audio/AudioManager.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using namespace KovraEngine;

static std::vector<std::string> Flying() {
  std::vector<std::string> all;
  for (const auto& thing : GameEngine::Instance()->Level()->object->Children())
    if (thing->IsActive() && (thing->name == "lamp" || thing->name == "tree" || thing->name == "bollard"))
      all.push_back(thing->name);
  return all;
}

TEST(FallingPosts, FlyOffAndHoldNobodyUp) {
  const std::string street = content::PieceName(content::Area::Downtown, content::Shape::Straight, 0);
  TrackManager::overrideTrackPieces = {street};
  WholeRace alone(0);
  alone.rules.level = "track_LA_DTN_Endless";
  alone.Start();
  DriftCar& car = alone.Player();
  car.SwitchToPlayerControlled();
  const Ref<TrackPiece> piece = alone.race->Level()->trackManager->GetTrackPieceUnderObject(car.object)->nextTrackPiece;
  bool isHeard = false;
  const auto drivePast = [&](Vector3 place, int frames = 20) {
    car.RespawnAt(piece->Entrance->Position() + place + Vector3(0, .3f, -9), {1, 0, 0, 0}, false);
    car.Handling()->SetVelocity({0, 0, 45});
    isHeard = false;
    for (int i = 0; i < frames; ++i) {
      world::Frames(1, 1 / 60.);
      isHeard |= KovraAudio::AudioManager::IsPlaying("carMisc/rush", car.vehicle->object);
    }
    EXPECT_GT(car.Handling()->VelocityMagnitude(), 43);
  };
  const std::vector<Post>& posts = content::ModelOf(street).posts;
  const auto lamp = std::ranges::find(posts, Post::Kind::Lamp, &Post::kind);
  ASSERT_NE(lamp, posts.end());
  const Vector3 onRoad = lamp->foot - Vector3(lamp->foot.x, 0, 0);
  drivePast(onRoad);
  EXPECT_THAT(Flying(), testing::IsEmpty());
  EXPECT_TRUE(isHeard) << "it rushes past";
  drivePast(lamp->foot);
  EXPECT_THAT(Flying(), testing::ElementsAre("lamp"));
  EXPECT_GT(GameEngine::Instance()->Level()->object->Child("lamp")->Transform()->Position().z, PlaceOf(car).z + 2)
      << "it comes between car and camera";
  const Vector3 foot = piece->Entrance->Position() + lamp->foot;
  EXPECT_THAT(ShaderGlobals().GetVector("_FallenPosts"), Vector4(foot.x, foot.z, 1e6f, 1e6f)) << "it stands there still";
  drivePast(onRoad, 170);
  EXPECT_THAT(Flying(), testing::IsEmpty());
}
