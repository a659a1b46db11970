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

// The panels above the cars of a race.
struct Markers : InRace {
  const Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  const Ref<SceneObject> container = manager->object->Child("Container");

  Ref<SceneObject> FirstPanel() const { return container->Children()[0].get(); }
  std::string Kinds() const {  // names of all visible panels
    std::string kinds;
    for (auto& panel : container->Children())
      if (panel->IsActive()) kinds += panel->name + " ";
    return kinds;
  }
};

TEST_F(Markers, EachCarGetsAPanelOfTheRightType) {
  Ref<DriftCar> first = RivalAt(30), second = RivalAt(60);
  rules.opponents = {"x"};
  auto add = [&] {
    manager->RemoveAll();
    for (auto& car : {player, first, second}) manager->Add(&rules, car);
    return Kinds();
  };
  first->ghost = nullptr;
  EXPECT_THAT(
      add(), testing::AllOf(testing::HasSubstr("Player"), testing::HasSubstr("RaceOpponent"), testing::HasSubstr("HumanOpponent")));
  first->ghost = second->ghost;
  rules.requiredTakedowns = 2;
  EXPECT_THAT(add(), testing::AllOf(testing::HasSubstr("TakedownOpponent"), testing::Not(testing::HasSubstr("Human"))));
  const size_t made = container->Children().size();
  add();
  EXPECT_EQ(container->Children().size(), made);
  manager->Remove(second);
  EXPECT_EQ(Kinds().find("TakedownOpponent"), Kinds().rfind("TakedownOpponent"));
  EXPECT_TRUE(manager->PlayerInfo());
  manager->RemoveAll();
  EXPECT_EQ(Kinds(), "");
}

TEST_F(Markers, ATargetThatLeftTheRoadIsMarkedAgainOnceItIsBack) {
  const Ref<DriftCar> target = RivalAt(40, true);
  rules.requiredTakedowns = 2;
  manager->Add(&rules, target);
  race->SetEnabled(false);
  const auto isMarked = [&] {
    for (int frame = 0; frame < 5; ++frame) {
      target->object->Transform()->SetPosition(Position() + Vector3(0, 0, 40));
      Run(.02f);
    }
    const Ref<SceneObject> panel = FirstPanel();
    return panel->IsActive() && panel->Transform()->Position().x < 9000;
  };
  EXPECT_TRUE(isMarked());
  target->DidCrash = true;
  EXPECT_FALSE(isMarked());
  target->DidCrash = false;
  EXPECT_TRUE(isMarked());
  target->DidGetTakenDown = true;
  EXPECT_FALSE(isMarked());
}

TEST_F(Markers, ARecordedRivalShowsItsRacePositionWithoutALeaderboard) {
  Ref<DriftCar> rival = RivalAt(60);
  rules.opponents = {"x"};
  rival->ghost->userID = 2'000'000'007;
  rival->CurrentRacePosition = 2;  // from 0
  manager->Add(&rules, rival);
  std::string shown;
  for (const auto& label : container->All<TextLabel>(Scope::Descendants))
    if (label->object->name == "RacePositionText") shown = label->Text();
  EXPECT_EQ(shown, "3");
}

TEST_F(Markers, TheNextRivalShowsItsNameAheadAndItsDistanceBehind) {
  Ref<DriftCar> rival = RivalAt(60);
  rules.opponents = {"x"};
  rival->ghost->userID = 2'000'000'007;
  manager->Add(&rules, rival);
  const Ref<SceneObject> panel = FirstPanel();
  race->SetEnabled(false);  // otherwise the race would set the positions
  const struct {
    float ahead;   // m
    int ofPlayer;  // position from 0
    int ofRival;
    std::string shown;
  } places[] = {{70, 1, 0, "RootContainer NameText "}, {70, 2, 0, "RootContainer "},
      {-12, 0, 1, "RootContainer DistanceContainer RearArrow "}, {-12, 0, 2, ""}};
  for (auto& [ahead, ofPlayer, ofRival, shown] : places) {
    std::string seen;
    for (int frame = 0; frame < 40; ++frame) {
      rival->object->Transform()->SetPosition(Position() + Vector3(0, 0, ahead));
      player->CurrentRacePosition = ofPlayer;
      rival->CurrentRacePosition = ofRival;
      Run(.02f);
    }
    for (const char* part : {"RootContainer", "NameText", "DistanceContainer", "RearArrow"})
      if (panel->FindDescendant(part)->IsActive()) seen += std::string(part) + " ";
    EXPECT_EQ(seen, shown) << ahead;
    if (shown.find("NameText") != shown.npos) {
      EXPECT_LT(RectOf(*panel->FindDescendant("RacePositionText")).AnchoredPosition().x, -36)
          << "the position is beside the avatar";
    }
  }
}

TEST_F(Markers, AFollowersMarkerKeepsItsHeightWhenTheWindowGrows) {
  const Ref<DriftCar> rival = RivalAt(-12);
  rules.opponents = {"x"};
  manager->Add(&rules, rival);
  race->SetEnabled(false);              // otherwise the race would set the positions
  const auto height = [&](int width) {  // units
    Screen::SetDeviceSize(width, width * 9 / 16);
    for (int frame = 0; frame < 40; ++frame) {
      rival->object->Transform()->SetPosition(Position() - Vector3(0, 0, 12));
      player->CurrentRacePosition = 0;
      rival->CurrentRacePosition = 1;
      Run(.02f);
    }
    return FirstPanel()->Transform()->Position().y / float(width) * 1920;
  };
  const float small = height(960);
  EXPECT_GT(small, 50);
  EXPECT_NEAR(height(1920), small, 2);
}

TEST_F(Markers, RivalsThatSwapPositionsBehindThePlayerDoNotFlicker) {
  const Ref<DriftCar> rivals[] = {RivalAt(-12), RivalAt(-20)};
  rules.opponents = {"x"};
  for (auto& rival : rivals) manager->Add(&rules, rival);
  race->SetEnabled(false);  // otherwise the race would set the positions
  const auto shownWith = [&](int first, int frames) {
    while (frames-- > 0) {
      player->CurrentRacePosition = 0;
      rivals[0]->CurrentRacePosition = 1 + first;
      rivals[1]->CurrentRacePosition = 2 - first;
      for (int i : {0, 1}) rivals[i]->object->Transform()->SetPosition(Position() - Vector3(0, 0, float(12 + 8 * i)));
      Run(.02f);
    }
    std::string shown;
    for (const auto& panel : container->All<HUDFloatingInfoHumanOpponent>(Scope::Descendants))
      if (panel->object->Transform()->Position().x < 9000) shown += panel->Data() == rivals[0] ? "0" : "1";
    return shown;
  };
  EXPECT_EQ(shownWith(0, 40), "0");
  EXPECT_EQ(shownWith(1, 2), "0");
  EXPECT_EQ(shownWith(0, 2), "0");
  EXPECT_EQ(shownWith(1, 40), "1");
}

TEST_F(Markers, PanelsFollowTheirCarsAndFadeWithTheDistance) {
  Ref<DriftCar> rival = RivalAt(80);
  rival->isTakedownTarget = true;
  manager->Add(&rules, rival);
  Ref<SceneObject> panel = FirstPanel();
  EXPECT_LT(panel->Get<CanvasGroup>()->Alpha(), .1f);  // not positioned above its car yet
  Run(1.2f);
  const Vector3 roof = rival->vehicle->object->Transform()->TransformPoint(rival->vehicle->Data.collisionRoof);
  const Vector3 seen = HUDFloatingInfo::GetGameCamera()->WorldToScreen(roof);
  EXPECT_NEAR(panel->Transform()->Position().x, seen.x, 4);
  EXPECT_NEAR(panel->Transform()->Position().y, seen.y, 12);
  EXPECT_NEAR(panel->Get<CanvasGroup>()->Alpha(), 40 / rival->DistanceToPlayer(), .03f);
  // The camera looks down, so the roof is already behind it.
  const Transform& eye = *HUDFloatingInfo::GetGameCamera()->object->Transform();
  rival->object->Transform()->SetPosition(eye.Position() + eye.Forward() * .05f);
  panel->SetActive(false);
  panel->SetActive(true);
  EXPECT_GT(panel->Transform()->Position().x, 9000);
  rival->DidGetTakenDown = true;
  Run(.05f);
  EXPECT_FALSE(panel->IsActive());
}

TEST_F(Markers, ThePanelOfACarRightBehindDoesNotCoverThePlayersCar) {
  Ref<DriftCar> rival = RivalAt(20);
  rival->isTakedownTarget = true;
  manager->Add(&rules, rival);
  Ref<SceneObject> panel = FirstPanel();
  Run(1.2f);
  const auto alphaAt = [&](Vector3 fromPlayer) {
    rival->object->Transform()->SetPosition(Position() + fromPlayer);
    panel->SetActive(false);
    panel->SetActive(true);  // repositions the panel at once
    return panel->Get<CanvasGroup>()->Alpha();
  };
  EXPECT_EQ(alphaAt({.3f, 0, -2}), 0);
  EXPECT_EQ(alphaAt({4.5f, 0, -2}), 1);
  EXPECT_EQ(alphaAt({0, 0, 12}), 1);
  EXPECT_LT(alphaAt({0, 0, .1f}), .3f);  // gradually, so that it doesn't flicker
}

TEST_F(InRace, AHealthBarAppearsWithAHitAndFadesWhileTheCarIsHealthy) {
  Ref<HUDFloatingInfoHealthBar> bar = Create<HUDFloatingInfoHealthBar>("health-bar");
  Ref<DriftCar> rival = RivalAt(60);
  auto alpha = [&] { return bar->object->Get<CanvasGroup>()->Alpha(); };
  auto hit = [&](float health) { rival->AddHealth(health - rival->Health()); };
  auto flashes = [&] { return bar->object->FindDescendant("Flash")->IsActive(); };
  bar->Bind(rival);
  EXPECT_EQ(alpha(), 0);
  hit(80);
  Run(.1f);
  EXPECT_EQ(alpha(), 1);
  EXPECT_TRUE(flashes());
  Run(2.5f);
  EXPECT_EQ(alpha(), 0);
  hit(40);
  Run(3);
  EXPECT_EQ(alpha(), 1);
  EXPECT_NEAR(bar->object->FindDescendant("Fill")->Get<Image>()->rect.Width(), .4f * 130, 1);
  bar->AlwaysShow = true;
  hit(100);
  Run(.1f);
  EXPECT_FALSE(flashes()) << "no flash for a repair";
  Run(3);
  EXPECT_EQ(alpha(), 1);
}

TEST_F(Markers, ThePlayerSeesHowMuchDamageTheRaceAllows) {
  manager->Add(&rules, player);
  const Ref<HUDFloatingInfoHealthBar> bar = manager->PlayerInfo()->object->Get<HUDFloatingInfoHealthBar>(Scope::Descendants);
  Run(1);
  EXPECT_EQ(bar->object->Get<CanvasGroup>()->Alpha(), 0) << "hidden without a damage limit";
  manager->RemoveAll();
  rules.damageLimit = .3f;
  manager->Add(&rules, player);
  race->SetEngineState(ENGINESTATE::starting);
  race->SetEngineState(ENGINESTATE::running);
  const auto warns = [&] { return manager->PlayerInfo()->object->FindDescendant("LowHealthIndicator")->IsActive(); };
  Run(1);
  EXPECT_EQ(bar->object->Get<CanvasGroup>()->Alpha(), 1) << "visible with a damage limit, even for an undamaged car";
  EXPECT_NEAR(
      RectOf(*bar->object->FindDescendant("DamageLimitMarker")).AnchoredPosition().x, .7f * RectOf(*bar->object).Width(), 1);
  EXPECT_FALSE(warns());
  player->AddHealth(20 - player->Health());
  Run(.1f);
  EXPECT_TRUE(warns());
  manager->PlayerInfo()->ShowHealthGain(10);
  Run(.3f);
  EXPECT_EQ(Text(manager->PlayerInfo(), "HealthGainText"), "+10%");
  EXPECT_FALSE(warns()) << "the health gain replaces the warning";
}
