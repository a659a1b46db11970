// The panels above the cars of a race.
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/Gauges.h"
#include "tests/ui/hud/InRace.h"
#include "ui/hud/markers/HUDFloatingInfoHealthBar.h"
#include "ui/hud/markers/HUDFloatingInfoHumanOpponent.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

using namespace engine;
using namespace world;
using namespace UI;
using KovraEngine::DriftCar;

struct Markers : InRace {
  // Has to stay before the container, which is looked up in the manager's object when the fixture
  // is built.
  const Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  const Ref<SceneObject> container = manager->object->Child("Container");

  // Needs a panel in the container, so a test has to add a car first. The result is the panel of
  // the car that was added first.
  Ref<SceneObject> FirstPanel() const { return container->Children()[0].get(); }
  std::vector<std::string> Kinds() const {  // names of all visible panels
    // Inactive children are left out, because a panel that is hidden can stay in the container.
    std::vector<std::string> kinds;
    for (auto& panel : container->Children())
      if (panel->IsActive()) kinds.push_back(panel->name);
    return kinds;
  }
  // Looks at the right edge only: a hidden panel is moved beyond it while it stays active. A panel
  // beyond another edge would count as visible.
  static bool IsOffScreen(Ref<SceneObject> panel) { return panel->Transform()->Position().x > float(Screen::Width()); }

  struct Place {
    Ref<DriftCar> car;
    // Negative for a car behind, so -12 means 12 m behind the player.
    float ahead;   // m from the player
    int position;  // the rival's position in the race, from 0
  };
  static constexpr int longEnough = 40;        // frames until a panel has reacted to a change
  static constexpr float oneFrame = 1 / 60.f;  // s
  // Keeps rivals in place for some frames.
  void Hold(int frames, int playerPosition, const std::vector<Place>& rivals) {
    race->SetEnabled(false);  // the race would set the positions itself
    while (frames-- > 0) {
      player->CurrentRacePosition = playerPosition;
      for (const Place& rival : rivals) {
        rival.car->CurrentRacePosition = rival.position;
        // The offset goes along the z axis from where the player is in this frame, so the distance
        // holds even if the player moves.
        rival.car->object->Transform()->SetPosition(Position() + Vector3(0, 0, rival.ahead));
      }
      Run(oneFrame);
    }
  }
  static constexpr int64_t playerId = 2'000'000'007;  // id of another player, whose recording drives one of the rivals
};

// The player with two rivals, of which one has no name.
struct MixedMarkers : Markers {
  const Ref<DriftCar> namelessRival = RivalAt(30);
  const Ref<DriftCar> namedRival = RivalAt(60);

  MixedMarkers() {
    rules.opponents = {"x"};  // makes it a race against the computer
    // The name comes with the ghost, so a rival without one gets the plain opponent panel. This
    // has to happen before the car is added, as the panel is chosen then.
    namelessRival->ghost = nullptr;
  }
  void AddAll() {
    // The order of the cars is the order of the panels, on which the expected lists of kinds rely.
    for (auto& car : {player, namelessRival, namedRival}) manager->Add(&rules, car);
  }
};

TEST_F(MixedMarkers, MatchTheirCars) {
  AddAll();
  EXPECT_THAT(Kinds(), testing::ElementsAre("Player(Clone)", "RaceOpponent(Clone)", "HumanOpponent(Clone)"));
  // The cars are removed before the rules change, since adding them again is what picks new kinds
  // of panels.
  manager->RemoveAll();
  EXPECT_THAT(Kinds(), testing::IsEmpty());
  rules.requiredTakedowns = 2;
  AddAll();
  EXPECT_THAT(Kinds(), testing::ElementsAre("Player(Clone)", "TakedownOpponent(Clone)", "TakedownOpponent(Clone)"))
      << "in a takedown race, not all rivals are marked as targets";
}

TEST_F(MixedMarkers, AreReused) {
  AddAll();
  // Counts hidden children too, unlike Kinds(), so a second set of panels would show up as a
  // higher number.
  const size_t created = container->Children().size();
  manager->RemoveAll();
  AddAll();
  EXPECT_EQ(container->Children().size(), created);
}

TEST_F(MixedMarkers, DisappearWithTheirCar) {
  AddAll();
  manager->Remove(namedRival);
  EXPECT_THAT(Kinds(), testing::ElementsAre("Player(Clone)", "RaceOpponent(Clone)"));
  // Removing a rival must leave the player's panel registered; only removing the player clears it.
  EXPECT_TRUE(manager->PlayerInfo());
  manager->Remove(player);
  EXPECT_FALSE(manager->PlayerInfo());
}

TEST_F(Markers, ATargetThatLeftTheRoadIsMarkedAgainOnceItIsBack) {
  const Ref<DriftCar> target = RivalAt(40, /*isTarget=*/true);
  rules.requiredTakedowns = 2;
  manager->Add(&rules, target);
  // Each call runs five frames with the target 40 m ahead before it looks, so a changed flag has
  // had time to take effect. A panel counts as marked only if it is active and also on the screen,
  // as either way of hiding it will do.
  const auto isMarked = [&] {
    Hold(5, /*playerPosition=*/1, {{.car = target, .ahead = 40, .position = 0}});
    return FirstPanel()->IsActive() && !IsOffScreen(FirstPanel());
  };
  EXPECT_TRUE(isMarked());
  // A crash is temporary, so clearing the flag brings the mark back. The takedown at the end hides
  // it again.
  target->DidCrash = true;
  EXPECT_FALSE(isMarked());
  target->DidCrash = false;
  EXPECT_TRUE(isMarked());
  target->DidGetTakenDown = true;
  EXPECT_FALSE(isMarked());
}

TEST_F(Markers, ARecordedRivalShowsItsRacePositionWithoutALeaderboard) {
  Ref<DriftCar> rival = RivalAt(60);
  rival->ghost->userID = playerId;
  // The panel counts from 1, so position 2 is shown as "3". It is set before the car is added,
  // because the text is read without running a frame.
  rival->CurrentRacePosition = 2;  // from 0
  manager->Add(&rules, rival);
  EXPECT_EQ(FirstPanel()->FindDescendant("RacePositionText")->Get<TextLabel>()->Text(), "3");
}

TEST_F(Markers, TheNextRivalShowsItsNameAheadAndItsDistanceBehind) {
  Ref<DriftCar> rival = RivalAt(60);
  rival->ghost->userID = playerId;
  manager->Add(&rules, rival);
  // Only neighbours in the race get details. With the player at 1 and the rival at 0, the rival is
  // the next one to catch and its name appears; with the player at 2, it is two places away and
  // the name is hidden. Behind the leading player, the rival at 1 gets a distance and an arrow,
  // and the one at 2 gets nothing.
  const struct {
    float ahead;         // m
    int playerPosition;  // from 0
    int rivalPosition;
    std::vector<std::string> visibleParts;
  } cases[] = {
      {.ahead = 70, .playerPosition = 1, .rivalPosition = 0, .visibleParts = {"RootContainer", "NameText"}},
      {.ahead = 70, .playerPosition = 2, .rivalPosition = 0, .visibleParts = {"RootContainer"}},
      {.ahead = -12, .playerPosition = 0, .rivalPosition = 1, .visibleParts = {"RootContainer", "DistanceContainer", "RearArrow"}},
      {.ahead = -12, .playerPosition = 0, .rivalPosition = 2, .visibleParts = {}},
  };
  for (auto& [ahead, playerPosition, rivalPosition, visibleParts] : cases) {
    // All cases use the same panel one after another, so each has to last until the panel has left
    // the state of the case before.
    Hold(longEnough, playerPosition, {{.car = rival, .ahead = ahead, .position = rivalPosition}});
    std::vector<std::string> seen;
    // The parts are checked in the order in which the cases list them, since the comparison of
    // vectors depends on it.
    for (const char* part : {"RootContainer", "NameText", "DistanceContainer", "RearArrow"})
      if (FirstPanel()->FindDescendant(part)->IsActive()) seen.push_back(part);
    EXPECT_EQ(seen, visibleParts) << ahead << " m ahead, at position " << rivalPosition;
  }
}

TEST_F(Markers, ThePositionMakesRoomForTheAvatar) {
  const Ref<DriftCar> rival = RivalAt(70);
  manager->Add(&rules, rival);
  // A reference to the live transform, so both expectations read its current position rather than
  // a copy.
  const RectTransform& position = RectOf(*FirstPanel()->FindDescendant("RacePositionText"));
  EXPECT_EQ(position.AnchoredPosition().x, 0);
  // Now the rival is the next one ahead, which brings up the avatar, and the position has to move
  // left by more than half the avatar's width.
  Hold(longEnough, /*playerPosition=*/1, {{.car = rival, .ahead = 70, .position = 0}});
  const float halfAvatarWidth = RectOf(*FirstPanel()->FindDescendant("AvatarContainer")).Width() / 2;
  EXPECT_LT(position.AnchoredPosition().x, -halfAvatarWidth);
}

TEST_F(Markers, AFollowersMarkerKeepsItsHeightWhenTheWindowGrows) {
  const Ref<DriftCar> rival = RivalAt(-12);
  manager->Add(&rules, rival);
  constexpr float widthInUnits = 1920;  // the same for all wide screens
  // Converts pixels into units of a screen that is 1920 wide. A panel at 100 pixels in a window of
  // 960 is at 200 units, and so is one at 200 pixels in a window of 1920.
  const auto height = [&](int width) {  // units
    Screen::SetDeviceSize(width, width * 9 / 16);
    // The frames let the panel move to its place in the resized window before it is measured.
    Hold(longEnough, /*playerPosition=*/0, {{.car = rival, .ahead = -12, .position = 1}});
    return FirstPanel()->Transform()->Position().y / float(width) * widthInUnits;
  };
  const float small = height(960);
  // Rules out a panel at the bottom edge, whose height of about 0 would be the same in both
  // windows.
  EXPECT_GT(small, 50);
  EXPECT_NEAR(height(1920), small, 2);
}

TEST_F(Markers, RivalsThatSwapPositionsBehindThePlayerDoNotFlicker) {
  const Ref<DriftCar> ada = RivalAt(-12);
  const Ref<DriftCar> bo = RivalAt(-20);
  for (auto& rival : {ada, bo}) manager->Add(&rules, rival);
  // The cars keep their places on the road, and only their race positions differ between calls.
  // The result joins the names of all visible panels, so two at once would give "AdaBo" or
  // "BoAda", and none an empty string.
  const auto markedAfter = [&](int frames, int adasPosition, int bosPosition) {
    Hold(frames, /*playerPosition=*/0,
        {{.car = ada, .ahead = -12, .position = adasPosition}, {.car = bo, .ahead = -20, .position = bosPosition}});
    std::string marked;
    for (const auto& panel : container->All<HUDFloatingInfoHumanOpponent>(Scope::Descendants))
      if (!IsOffScreen(panel->object)) marked += panel->Data() == ada ? "Ada" : "Bo";
    return marked;
  };
  constexpr int moment = 2;  // frames
  // After 40 frames Ada is settled as the follower. Two swaps of 2 frames each are too short to
  // change the marker, while a swap that lasts 40 frames hands it to Bo.
  EXPECT_EQ(markedAfter(longEnough, 1, 2), "Ada");
  EXPECT_EQ(markedAfter(moment, 2, 1), "Ada");
  EXPECT_EQ(markedAfter(moment, 1, 2), "Ada");
  EXPECT_EQ(markedAfter(longEnough, 2, 1), "Bo");
}

TEST_F(Markers, PanelsFollowTheirCarsAndFadeWithTheDistance) {
  const Ref<DriftCar> rival = RivalAt(80, /*isTarget=*/true);
  manager->Add(&rules, rival);
  Ref<SceneObject> panel = FirstPanel();
  EXPECT_LT(panel->Get<CanvasGroup>()->Alpha(), .1f);  // not positioned above its car yet
  Run(1.2f);
  // The roof is given in the vehicle's own coordinates. It goes through the world to the screen,
  // where it can be compared with the panel.
  const Vector3 roof = rival->vehicle->object->Transform()->TransformPoint(rival->vehicle->Data.collisionRoof);
  const Vector3 seen = HUDFloatingInfo::GetGameCamera()->WorldToScreen(roof);
  EXPECT_NEAR(panel->Transform()->Position().x, seen.x, 4);
  EXPECT_NEAR(panel->Transform()->Position().y, seen.y, 12);
  constexpr float distanceStartToFade = 40;  // m, as in HUDFloatingInfo
  // Beyond 40 m the opacity is 40 divided by the distance: at 80 m it would be .5.
  EXPECT_NEAR(panel->Get<CanvasGroup>()->Alpha(), distanceStartToFade / rival->DistanceToPlayer(), .03f);
}

TEST_F(Markers, PanelsHideWhileTheRoofIsBehindTheCamera) {
  const Ref<DriftCar> rival = RivalAt(80, /*isTarget=*/true);
  manager->Add(&rules, rival);
  const Ref<SceneObject> panel = FirstPanel();
  Run(1.2f);
  // Right ahead of the camera, which looks down: the car's middle is in front of it, the roof behind it.
  const Transform& eye = *HUDFloatingInfo::GetGameCamera()->object->Transform();
  // The camera's forward direction points downwards, so a car placed along it has its roof above
  // and behind the lens. Without a check of the depth, such a point could still be projected onto
  // the screen.
  rival->object->Transform()->SetPosition(eye.Position() + eye.Forward() * .05f);
  panel->SetActive(false);
  panel->SetActive(true);  // repositions the panel at once
  EXPECT_TRUE(IsOffScreen(panel));
}

TEST_F(Markers, PanelsDisappearWithATakedown) {
  const Ref<DriftCar> rival = RivalAt(80, /*isTarget=*/true);
  manager->Add(&rules, rival);
  Run(.05f);
  EXPECT_TRUE(FirstPanel()->IsActive());
  rival->DidGetTakenDown = true;
  Run(.05f);
  EXPECT_FALSE(FirstPanel()->IsActive());
}

TEST_F(Markers, ThePanelOfACarRightBehindDoesNotCoverThePlayersCar) {
  const Ref<DriftCar> rival = RivalAt(20, /*isTarget=*/true);
  manager->Add(&rules, rival);
  Ref<SceneObject> panel = FirstPanel();
  Run(1.2f);
  // Moves the rival and reads the opacity without running a frame, so the car can't drift away
  // from the chosen offset and no time-based fade mixes in.
  const auto alphaAt = [&](Vector3 fromPlayer) {
    rival->object->Transform()->SetPosition(Position() + fromPlayer);
    panel->SetActive(false);
    panel->SetActive(true);  // repositions the panel at once
    return panel->Get<CanvasGroup>()->Alpha();
  };
  EXPECT_EQ(alphaAt({.3f, 0, -2}), 0);   // right behind the player
  // Same distance behind as before, but 4.5 m to the side, where the panel no longer lies over the
  // player's car.
  EXPECT_EQ(alphaAt({4.5f, 0, -2}), 1);  // beside the player
  EXPECT_EQ(alphaAt({0, 0, 12}), 1);     // ahead
  EXPECT_LT(alphaAt({0, 0, .1f}), .3f);  // almost level: the panel fades gradually, so that it doesn't flicker
}

TEST_F(InRace, AHealthBarAppearsWithAHitAndFadesWhileTheCarIsHealthy) {
  Ref<HUDFloatingInfoHealthBar> bar = Create<HUDFloatingInfoHealthBar>("health-bar");
  // Measured before any damage, as the reference for the width of the fill.
  const float fullWidth = RectOf(*bar->object).Width();
  Ref<DriftCar> rival = RivalAt(60);
  auto alpha = [&] { return bar->object->Get<CanvasGroup>()->Alpha(); };
  // Takes the health to reach, not the damage: from 100, hit(80) adds -20. From 40, hit(100) adds
  // 60 and is therefore a repair.
  auto hit = [&](float health) { rival->AddHealth(health - rival->Health()); };
  auto flashes = [&] { return bar->object->FindDescendant("Flash")->IsActive(); };
  bar->Bind(rival);
  EXPECT_EQ(alpha(), 0);
  hit(80);
  Run(.1f);
  EXPECT_EQ(alpha(), 1);
  EXPECT_TRUE(flashes());
  // At 80 the bar fades out again after the hit, whereas at 40 it is still there after 3 s.
  Run(2.5f);
  EXPECT_EQ(alpha(), 0);
  hit(40);
  Run(3);
  EXPECT_EQ(alpha(), 1);
  EXPECT_NEAR(bar->object->FindDescendant("Fill")->Get<Image>()->rect.Width(), .4f * fullWidth, 1);
  // From here on, even full health must not hide the bar.
  bar->AlwaysShow = true;
  hit(100);
  Run(.1f);
  EXPECT_FALSE(flashes()) << "a repair looks like damage";
  Run(3);
  EXPECT_EQ(alpha(), 1);
}

// Panels are used again for other cars.
TEST_F(InRace, AHealthBarDoesNotFlashForADamagedCarThatItFollowsFromNowOn) {
  Ref<HUDFloatingInfoHealthBar> bar = Create<HUDFloatingInfoHealthBar>("health-bar");
  const Ref<DriftCar> undamaged = RivalAt(60), damaged = RivalAt(80);
  // The damage is done before the bar knows the car. Going from the first car's full health to 40
  // looks like a loss, though nothing was hit.
  damaged->AddHealth(40 - damaged->Health());
  bar->Bind(undamaged);
  // Lets the bar take in the first car's health, so that there is an old value to compare with.
  Run(.1f);
  bar->Bind(damaged);
  EXPECT_FALSE(bar->object->FindDescendant("Flash")->IsActive());
}

// The panel above the player's car.
struct PlayerMarkers : Markers {
  // Rules have to be set before this call, because the panel gets them when the player is added.
  // Then the race goes through its start, and a second lets the panel settle.
  void Begin() {
    manager->Add(&rules, player);
    race->SetEngineState(ENGINESTATE::starting);
    race->SetEngineState(ENGINESTATE::running);
    Run(1);
  }
  // Works only while the player has a panel, so after Begin().
  Ref<SceneObject> Part(const char* name) const { return manager->PlayerInfo()->object->FindDescendant(name); }
  Ref<HUDFloatingInfoHealthBar> HealthBar() const {
    return manager->PlayerInfo()->object->Get<HUDFloatingInfoHealthBar>(Scope::Descendants);
  }
  float HealthBarAlpha() const { return HealthBar()->object->Get<CanvasGroup>()->Alpha(); }
};

TEST_F(PlayerMarkers, HideTheHealthOfAnUndamagedCar) {
  Begin();
  EXPECT_EQ(HealthBarAlpha(), 0);
}

TEST_F(PlayerMarkers, ShowHowMuchDamageTheRaceAllows) {
  rules.damageLimit = .3f;
  Begin();
  EXPECT_EQ(HealthBarAlpha(), 1) << "an undamaged car has no health bar";
  const float limit = RectOf(*Part("DamageLimitMarker")).AnchoredPosition().x;
  // The marker sits at the health that remains when the limit is used up: a limit of .3 puts it at
  // 70 % of the bar's width.
  EXPECT_NEAR(limit, (1 - rules.damageLimit) * RectOf(*HealthBar()->object).Width(), 1);
}

TEST_F(PlayerMarkers, WarnOfLowHealthUntilSomeIsGained) {
  Begin();
  EXPECT_FALSE(Part("LowHealthIndicator")->IsActive());
  player->AddHealth(20 - player->Health());
  Run(.1f);
  EXPECT_TRUE(Part("LowHealthIndicator")->IsActive());
  // Only the display of a gain is requested here, without a call of AddHealth, so the warning has
  // to give way to the text itself.
  manager->PlayerInfo()->ShowHealthGain(10);
  Run(.3f);
  EXPECT_EQ(Text(manager->PlayerInfo(), "HealthGainText"), "+10%");
  EXPECT_FALSE(Part("LowHealthIndicator")->IsActive()) << "the warning covers the health gain";
}
