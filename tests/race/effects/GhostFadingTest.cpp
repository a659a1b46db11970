// Ghosts drive through the player's car, so they fade where they would hide it.
#include <gtest/gtest.h>
#include "game/race/cinematics/ScriptedSequence.h"
#include "tests/race/RaceBench.h"

using namespace engine;

TEST(Ghosts, FadeWhereTheyWouldHideThePlayersCar) {
  RaceBench bench;
  bench.AddRoad(500);
  bench.AddPlayer();
  const Ref<KovraEngine::DriftCar> rival = bench.AddRival("supra", {0, 0, 30}, {.isTarget = false});
  const struct {
    const char* description;
    Vector3 offset;  // the rival's position relative to the player's car, which is in front of the camera
    bool isOpaque = false;
    bool collides = false;  // all rivals but ghosts collide
    bool isFilmed = false;
  } cases[] = {
      {.description = "overlaps with the player's car", .offset = {.4f, 0, 1}},
      {.description = "between camera and player", .offset = {0, 0, -5.5f}},
      {.description = "beside the player", .offset = {-3.6f, 0, 0}, .isOpaque = true},
      {.description = "ahead of the player", .offset = {0, 0, 9}, .isOpaque = true},
      {.description = "a normal rival", .offset = {0, 0, -5.5f}, .isOpaque = true, .collides = true},
      // This case has to be the last one, since the film continues.
      {.description = "the film shows the winner", .offset = {0, 0, -5.5f}, .isOpaque = true, .isFilmed = true},
  };
  const Ref<KovraEngine::ScriptedSequence> film = world::Make<KovraEngine::ScriptedSequence>();
  film->customLookTarget = rival->object->Transform();
  for (const auto& each : cases) {
    SCOPED_TRACE(each.description);
    rival->SetAllowCollisions(each.collides);
    if (each.isFilmed) bench.race->SetScriptedSequence(film, {.forceReset = true});
    for (int frame = 0; frame < 40; ++frame) {
      rival->object->Transform()->SetPosition(bench.Position() + each.offset);
      bench.Run(1 / 60.f);
    }
    const float opacity = rival->vehicle->MeshRenderers().front()->opacity;
    EXPECT_EQ(opacity == 1, each.isOpaque) << opacity;
  }
}
