// Which panels appear above the cars of a race, and how they follow their cars.
#include "tests/ui/hud/CarPanels.h"

using namespace engine;
using namespace UI;
using KovraEngine::DriftCar;

// ---- kinds of panels

// The panels of the player and two rivals, of which one has no name.
struct MixedPanels : CarPanels {
  const Ref<DriftCar> namelessRival = AddRivalAt(30);
  const Ref<DriftCar> namedRival = AddRivalAt(60);

  MixedPanels() {
    rules.opponents = {"x"};  // makes it a race against the computer
    namelessRival->ghost = nullptr;
  }
  void AddAll() {
    for (auto& car : {player, namelessRival, namedRival}) manager->Add(&rules, car);
  }
  std::vector<std::string> VisibleKinds() const {
    std::vector<std::string> kinds;
    for (auto& panel : container->Children())
      if (panel->IsActive()) kinds.push_back(panel->name);
    return kinds;
  }
};

TEST_F(MixedPanels, MatchTheirCars) {
  AddAll();
  EXPECT_THAT(VisibleKinds(), testing::ElementsAre("Player(Clone)", "RaceOpponent(Clone)", "HumanOpponent(Clone)"));
}

TEST_F(MixedPanels, MarkAllRivalsAsTargetsInATakedownRace) {
  rules.requiredTakedowns = 2;
  AddAll();
  EXPECT_THAT(VisibleKinds(), testing::ElementsAre("Player(Clone)", "TakedownOpponent(Clone)", "TakedownOpponent(Clone)"));
}

TEST_F(MixedPanels, DisappearWithTheirCar) {
  AddAll();
  manager->Remove(namedRival);
  EXPECT_THAT(VisibleKinds(), testing::ElementsAre("Player(Clone)", "RaceOpponent(Clone)"));
  EXPECT_TRUE(manager->PlayerInfo());
  manager->Remove(player);
  EXPECT_FALSE(manager->PlayerInfo());
}

TEST_F(MixedPanels, AreReused) {
  AddAll();
  const size_t created = container->Children().size();
  manager->RemoveAll();
  EXPECT_THAT(VisibleKinds(), testing::IsEmpty());
  AddAll();
  EXPECT_EQ(container->Children().size(), created);
}

// ---- position and opacity

struct TargetPanels : CarPanels {
  static constexpr float fadeIn = 1.2f;  // time in s after which a new panel has appeared
  Ref<DriftCar> target;
  Ref<SceneObject> panel;

  void AddTarget(float z) {  // z: m from the player
    target = AddTargetAt(z);
    manager->Add(&rules, target);
    panel = FirstPanel();
  }
  // Moves the target, and places the panel without waiting for the next frame.
  void MoveTarget(Vector3 position) const {
    target->object->Transform()->SetPosition(position);
    panel->SetActive(false);
    panel->SetActive(true);
  }
  float Alpha() const { return panel->Get<CanvasGroup>()->Alpha(); }
};

TEST_F(TargetPanels, AreAboveTheRoof) {
  AddTarget(80);
  Run(fadeIn);
  const Vector3 roof = target->vehicle->object->Transform()->TransformPoint(target->vehicle->Data.collisionRoof);
  const Vector3 roofOnScreen = HUDFloatingInfo::GetGameCamera()->WorldToScreen(roof);
  EXPECT_NEAR(panel->Transform()->Position().x, roofOnScreen.x, 4);
  EXPECT_NEAR(panel->Transform()->Position().y, roofOnScreen.y, 12);
}

TEST_F(TargetPanels, FadeWithTheDistance) {
  AddTarget(80);
  EXPECT_LT(Alpha(), .1f) << "a panel is visible before it is placed above its car";
  Run(fadeIn);
  constexpr float distanceStartToFade = 40;  // m, as in HUDFloatingInfo
  EXPECT_NEAR(Alpha(), distanceStartToFade / target->DistanceToPlayer(), .03f);
}

TEST_F(TargetPanels, HideWhileTheRoofIsBehindTheCamera) {
  AddTarget(80);
  Run(fadeIn);
  // Just ahead of the camera, which looks down: the car's middle is in front of it, the roof behind it.
  const Transform& camera = *HUDFloatingInfo::GetGameCamera()->object->Transform();
  MoveTarget(camera.Position() + camera.Forward() * .05f);
  EXPECT_TRUE(IsOffScreen(panel));
}

TEST_F(TargetPanels, DoNotCoverThePlayersCar) {
  AddTarget(20);
  Run(fadeIn);
  const auto alphaAt = [&](Vector3 fromPlayer) {  // m to the right, up and ahead
    MoveTarget(Position() + fromPlayer);
    return Alpha();
  };
  EXPECT_EQ(alphaAt({.3f, 0, -2}), 0) << "right behind the player";
  EXPECT_EQ(alphaAt({4.5f, 0, -2}), 1) << "beside the player";
  EXPECT_EQ(alphaAt({0, 0, 12}), 1) << "ahead of the player";
  EXPECT_LT(alphaAt({0, 0, .1f}), .3f) << "almost level, where the panel has to fade gradually";
}

TEST_F(TargetPanels, DisappearWithATakedown) {
  AddTarget(80);
  Run(.05f);
  EXPECT_TRUE(panel->IsActive());
  target->DidGetTakenDown = true;
  Run(.05f);
  EXPECT_FALSE(panel->IsActive());
}
