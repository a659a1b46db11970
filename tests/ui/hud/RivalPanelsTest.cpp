// The panels of rivals, which depend on the positions in the race and on the distances between the cars.
#include "tests/ui/hud/CarPanels.h"
#include "ui/hud/markers/HUDFloatingInfoHumanOpponent.h"

using namespace engine;
using namespace UI;
using KovraEngine::DriftCar;

struct RivalPanels : CarPanels {
  static constexpr int64_t otherPlayer = 2'000'000'007;  // id of a player whose recorded drive a rival repeats
  static constexpr int reactionTime = 40;                // frames until a panel has reacted to a change

  struct Place {
    Ref<DriftCar> car;
    float ahead;   // m from the player
    int position;  // in the race, from 0
  };

  RivalPanels() { race->SetEnabled(false); }  // otherwise the race would set the positions itself

  // Runs frames, and keeps all cars in their places meanwhile.
  void Hold(int frames, int playerPosition, const std::vector<Place>& rivals) {
    for (int frame = 0; frame < frames; ++frame) {
      player->CurrentRacePosition = playerPosition;
      for (const Place& rival : rivals) {
        rival.car->CurrentRacePosition = rival.position;
        rival.car->object->Transform()->SetPosition(Position() + Vector3(0, 0, rival.ahead));
      }
      Run(1 / 60.f);
    }
  }
  Ref<SceneObject> PartOfFirstPanel(const char* name) const { return FirstPanel()->FindDescendant(name); }
};

TEST_F(RivalPanels, ShowTheNameAheadAndTheDistanceBehindForTheNextRival) {
  const Ref<DriftCar> rival = AddRivalAt(60);
  rival->ghost->userID = otherPlayer;
  manager->Add(&rules, rival);
  const struct {
    float ahead;         // m from the player
    int playerPosition;  // from 0
    int rivalPosition;
    std::vector<std::string> visibleParts;
  } cases[] = {
      {.ahead = 70, .playerPosition = 1, .rivalPosition = 0, .visibleParts = {"RootContainer", "NameText"}},
      {.ahead = 70, .playerPosition = 2, .rivalPosition = 0, .visibleParts = {"RootContainer"}},
      {.ahead = -12, .playerPosition = 0, .rivalPosition = 1, .visibleParts = {"RootContainer", "DistanceContainer", "RearArrow"}},
      {.ahead = -12, .playerPosition = 0, .rivalPosition = 2, .visibleParts = {}},
  };
  for (const auto& [ahead, playerPosition, rivalPosition, visibleParts] : cases) {
    Hold(reactionTime, playerPosition, {{.car = rival, .ahead = ahead, .position = rivalPosition}});
    std::vector<std::string> shownParts;
    for (const char* part : {"RootContainer", "NameText", "DistanceContainer", "RearArrow"})
      if (PartOfFirstPanel(part)->IsActive()) shownParts.push_back(part);
    EXPECT_EQ(shownParts, visibleParts) << ahead << " m ahead, at position " << rivalPosition;
  }
}

TEST_F(RivalPanels, ShowTheRacePositionIfThereIsNoLeaderboard) {
  const Ref<DriftCar> rival = AddRivalAt(60);
  rival->ghost->userID = otherPlayer;
  rival->CurrentRacePosition = 2;  // from 0
  manager->Add(&rules, rival);
  EXPECT_EQ(PartOfFirstPanel("RacePositionText")->Get<TextLabel>()->Text(), "3");
}

TEST_F(RivalPanels, ShowThePositionBesideTheAvatar) {
  const Ref<DriftCar> rival = AddRivalAt(70);
  manager->Add(&rules, rival);
  const RectTransform& position = RectOf(*PartOfFirstPanel("RacePositionText"));
  EXPECT_EQ(position.AnchoredPosition().x, 0) << "without an avatar, the position isn't in the middle";
  Hold(reactionTime, /*playerPosition=*/1, {{.car = rival, .ahead = 70, .position = 0}});
  const float halfAvatarWidth = RectOf(*PartOfFirstPanel("AvatarContainer")).Width() / 2;
  EXPECT_LT(position.AnchoredPosition().x, -halfAvatarWidth);
}

// The panel of a follower is at the lower edge of the screen.
TEST_F(RivalPanels, KeepTheirHeightAtTheLowerEdgeInALargerWindow) {
  const Ref<DriftCar> follower = AddRivalAt(-12);
  manager->Add(&rules, follower);
  const auto heightIn = [&](int windowWidth) {  // units
    constexpr float widthInUnits = 1920;        // the same for all wide windows
    Screen::SetDeviceSize(windowWidth, windowWidth * 9 / 16);
    Hold(reactionTime, /*playerPosition=*/0, {{.car = follower, .ahead = -12, .position = 1}});
    return FirstPanel()->Transform()->Position().y / float(windowWidth) * widthInUnits;
  };
  const float height = heightIn(960);
  EXPECT_GT(height, 50);
  EXPECT_NEAR(heightIn(1920), height, 2);
}

// Only the next follower has a panel at the lower edge.
TEST_F(RivalPanels, DoNotFlickerWhenFollowersSwapPositions) {
  const Ref<DriftCar> ada = AddRivalAt(-12);
  const Ref<DriftCar> bo = AddRivalAt(-20);
  for (auto& follower : {ada, bo}) manager->Add(&rules, follower);
  const auto hold = [&](int frames, int adasPosition, int bosPosition) {
    Hold(frames, /*playerPosition=*/0,
        {{.car = ada, .ahead = -12, .position = adasPosition}, {.car = bo, .ahead = -20, .position = bosPosition}});
  };
  const auto shownFollowers = [&] {
    std::string names;
    for (const auto& panel : container->All<HUDFloatingInfoHumanOpponent>(Scope::Descendants))
      if (!IsOffScreen(panel->object)) names += panel->Data() == ada ? "Ada" : "Bo";
    return names;
  };
  constexpr int moment = 2;  // frames
  hold(reactionTime, /*adasPosition=*/1, /*bosPosition=*/2);
  EXPECT_EQ(shownFollowers(), "Ada");
  hold(moment, /*adasPosition=*/2, /*bosPosition=*/1);
  EXPECT_EQ(shownFollowers(), "Ada") << "a brief change is shown";
  hold(moment, /*adasPosition=*/1, /*bosPosition=*/2);
  EXPECT_EQ(shownFollowers(), "Ada");
  hold(reactionTime, /*adasPosition=*/2, /*bosPosition=*/1);
  EXPECT_EQ(shownFollowers(), "Bo");
}

TEST_F(RivalPanels, HideWhileATargetIsOffTheRoad) {
  const Ref<DriftCar> target = AddTargetAt(40);
  rules.requiredTakedowns = 2;
  manager->Add(&rules, target);
  const auto isMarked = [&] {
    Hold(/*frames=*/5, /*playerPosition=*/1, {{.car = target, .ahead = 40, .position = 0}});
    return FirstPanel()->IsActive() && !IsOffScreen(FirstPanel());
  };
  EXPECT_TRUE(isMarked());
  target->DidCrash = true;
  EXPECT_FALSE(isMarked());
  target->DidCrash = false;
  EXPECT_TRUE(isMarked()) << "a target that has returned to the road isn't marked again";
  target->DidGetTakenDown = true;
  EXPECT_FALSE(isMarked());
}
