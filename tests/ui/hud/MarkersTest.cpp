#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/takedowns/FuryMode.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "tests/race/RaceBench.h"
#include "tests/race/TachoDial.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/assets/Assets.h"
#include "ui/hud/gauges/HUDBoostBar.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDLensDirt.h"
#include "ui/hud/gauges/HUDRacePosition.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/gauges/HUDSpeedo.h"
#include "ui/hud/gauges/UITacho.h"
#include "ui/hud/gauges/UITrackMap.h"
#include "ui/hud/markers/HUDFloatingInfoHealthBar.h"
#include "ui/hud/markers/HUDFloatingInfoHumanOpponent.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

using namespace engine;
using namespace world;
using namespace UI;
using KovraEngine::DriftCar;

namespace {

// Gauges in a race.
struct InRace : Gauges, RaceBench {
  using RaceBench::Run;
  InRace() {
    AddRoad(1500);
    AddPlayer("gtx");
  }
  Ref<DriftCar> RivalAt(float z, bool isTarget = false) { return AddRival("skylineR34", {0, 0, z}, isTarget); }
  static std::string Kinds(Ref<HUDFloatingInfoManager> manager) {
    std::string kinds;
    for (auto& child : manager->object->Child("Container")->Children())
      if (child->IsActive()) kinds += child->name + " ";
    return kinds;
  }
};

}  // namespace

TEST_F(InRace, TheSpeedIsInThePlayersUnitAndZeroForAWreck) {
  Ref<HUDSpeedo> speedo = Create<HUDSpeedo>("Speedo");
  UserSettingsData::SetMetricUnits(true);
  speedo->Bind(player);
  SetSpeed(50);
  Run(.3f);
  const int kilometres = std::stoi(Text(speedo, "ValueText"));
  EXPECT_GT(kilometres, 100);
  UserSettingsData::SetMetricUnits(false);
  speedo->UpdateValue(true);
  EXPECT_EQ(std::stoi(Text(speedo, "ValueText")), int(float(Handling().VisualSpeed()) * .621371f));
  EXPECT_EQ(Text(speedo, "UnitText"), "mph");
  player->DidCrash = true;
  speedo->UpdateValue(false);
  EXPECT_EQ(Text(speedo, "ValueText"), "0");
}

TEST_F(InRace, TheBoostBarFillsInStagesAndBurnsDown) {
  using State = HUDBoostBar::BarState;
  Ref<HUDBoostBar> bar = Create<HUDBoostBar>("BoostBar");
  auto fill = [&](float to) {
    Handling().RefillBoost(to);
    Run(.3f);
    return bar->State();
  };
  const Ref<SceneObject> segments = bar->object->FindDescendant("Segments");
  auto lit = [&](int i) { return segments->Children()[size_t(i)]->Get<Graphic>()->Alpha(); };
  Handling().RefillBoost(0);
  bar->Bind(player);
  EXPECT_EQ(bar->State(), State::Empty);
  EXPECT_EQ(fill(.14f), State::Stage1);  // plus a little that refills by itself
  EXPECT_NEAR(lit(3), 1, .01f);
  EXPECT_NEAR(lit(4), .5f, .4f);
  EXPECT_NEAR(lit(5), 0, .01f);
  EXPECT_EQ(fill(.6f), State::Stage2);
  EXPECT_EQ(fill(1), State::Full);
  RectOf(*bar->object).SetSizeDelta({700, 48});  // as after a rotation
  Run(.5f);
  EXPECT_NEAR(bar->object->FindDescendant("Fill")->Get<engine::RectTransform>()->Width(), 700, 20);
  Handling().TriggerBoost();
  Run(.1f);
  EXPECT_EQ(bar->State(), State::Burndown);
  EXPECT_EQ(lit(0), 0);
  Handling().EndBoost({.resetMeter = true});
  Handling().RefillBoost(0);
  Run(.5f);
  EXPECT_EQ(bar->State(), State::Stage1);
  EXPECT_EQ(bar->object->Transform()->LocalScale().x, 1);
}

TEST_F(InRace, TheMapMarksOtherCars) {
  RivalAt(40);
  const Ref<DriftCar> target = RivalAt(80);
  Ref<UITrackMap> map = Create<UITrackMap>("TrackMap");
  map->Bind(player);
  EXPECT_NEAR(
      map->GetPositionOnMap(Position() + Vector3(10, 0, 20)).y, map->GetPositionOnMap(Position() + Vector3(20, 0, 10)).x, .001f);
  auto marks = [&] {
    int count = 0;
    for (auto& child : map->object->FindDescendant("Middle")->Children())
      if (child->IsSwitchedOn() && child->name.starts_with("otherCar")) ++count;
    return count;
  };
  EXPECT_EQ(marks(), 2);
  target->DidGetTakenDown = true;
  map->UpdateMap();
  EXPECT_EQ(marks(), 1);
  target->DidGetTakenDown = false;
  SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, target);
  EXPECT_EQ(marks(), 2);
  SendHudEvent(HUD_EVENT_TYPE::racerDespawned, 0, target);
  EXPECT_EQ(marks(), 1);
  SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, target);
  const size_t made = map->object->FindDescendant("Middle")->Children().size();
  map->Unbind();
  map->Bind(player);
  EXPECT_EQ(map->object->FindDescendant("Middle")->Children().size(), made);  // the markers are reused
}

TEST_F(InRace, EachCarGetsAPanelOfTheRightType) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  Ref<DriftCar> first = RivalAt(30), second = RivalAt(60);
  rules.opponents = {"x"};
  auto add = [&] {
    manager->RemoveAll();
    for (auto& car : {player, first, second}) manager->Add(&rules, car);
    return Kinds(manager);
  };
  first->ghost = nullptr;
  EXPECT_THAT(
      add(), testing::AllOf(testing::HasSubstr("Player"), testing::HasSubstr("RaceOpponent"), testing::HasSubstr("HumanOpponent")));
  first->ghost = second->ghost;
  rules.requiredTakedowns = 2;
  EXPECT_THAT(add(), testing::AllOf(testing::HasSubstr("TakedownOpponent"), testing::Not(testing::HasSubstr("Human"))));
  const size_t made = manager->object->Child("Container")->Children().size();
  add();
  EXPECT_EQ(manager->object->Child("Container")->Children().size(), made);
  manager->Remove(second);
  EXPECT_EQ(Kinds(manager).find("TakedownOpponent"), Kinds(manager).rfind("TakedownOpponent"));
  EXPECT_TRUE(manager->PlayerInfo());
  manager->RemoveAll();
  EXPECT_EQ(Kinds(manager), "");
}

TEST_F(InRace, ATargetThatLeftTheRoadIsMarkedAgainOnceItIsBack) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  const Ref<DriftCar> target = RivalAt(40, true);
  rules.requiredTakedowns = 2;
  manager->Add(&rules, target);
  race->SetEnabled(false);
  const auto isMarked = [&] {
    for (int frame = 0; frame < 5; ++frame) {
      target->object->Transform()->SetPosition(Position() + Vector3(0, 0, 40));
      Run(.02f);
    }
    const Ref<SceneObject> panel = manager->object->Child("Container")->Children()[0].get();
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

TEST_F(InRace, ARecordedRivalShowsItsRacePositionWithoutALeaderboard) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  Ref<DriftCar> rival = RivalAt(60);
  rules.opponents = {"x"};
  rival->ghost->userID = 2'000'000'007;
  rival->CurrentRacePosition = 2;  // from 0
  manager->Add(&rules, rival);
  std::string shown;
  for (const auto& label : manager->object->Child("Container")->All<TextLabel>(Scope::Descendants))
    if (label->object->name == "RacePositionText") shown = label->Text();
  EXPECT_EQ(shown, "3");
}

TEST_F(InRace, TheNextRivalShowsItsNameAheadAndItsDistanceBehind) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  Ref<DriftCar> rival = RivalAt(60);
  rules.opponents = {"x"};
  rival->ghost->userID = 2'000'000'007;
  manager->Add(&rules, rival);
  const Ref<SceneObject> panel = manager->object->Child("Container")->Children()[0].get();
  race->SetEnabled(false);  // otherwise the race would set the positions
  const struct {
    float ahead;  // m
    int ofPlayer, ofRival;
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
      EXPECT_LT(RectOf(*panel->FindDescendant("RacePositionText")).AnchoredPosition().x, -36) << "beside the face";
    }
  }
}

TEST_F(InRace, AFollowersMarkerKeepsItsHeightWhenTheWindowGrows) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  const Ref<DriftCar> rival = RivalAt(-12);
  rules.opponents = {"x"};
  manager->Add(&rules, rival);
  race->SetEnabled(false);              // otherwise the race would set the positions
  const auto height = [&](int width) {  // units
    Screen::SetSize(width, width * 9 / 16);
    for (int frame = 0; frame < 40; ++frame) {
      rival->object->Transform()->SetPosition(Position() - Vector3(0, 0, 12));
      player->CurrentRacePosition = 0;
      rival->CurrentRacePosition = 1;
      Run(.02f);
    }
    return manager->object->Child("Container")->Children()[0]->Transform()->Position().y / float(width) * 1920;
  };
  const float small = height(960);
  EXPECT_GT(small, 50);
  EXPECT_NEAR(height(1920), small, 2);
}

TEST_F(InRace, RivalsThatSwapPositionsBehindThePlayerDoNotFlicker) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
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
    for (const auto& panel : manager->object->Child("Container")->All<HUDFloatingInfoHumanOpponent>(Scope::Descendants))
      if (panel->object->Transform()->Position().x < 9000) shown += panel->Data() == rivals[0] ? "0" : "1";
    return shown;
  };
  EXPECT_EQ(shownWith(0, 40), "0");
  EXPECT_EQ(shownWith(1, 2), "0");
  EXPECT_EQ(shownWith(0, 2), "0");
  EXPECT_EQ(shownWith(1, 40), "1");
}

TEST_F(InRace, PanelsFollowTheirCarsAndFadeWithTheDistance) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  Ref<DriftCar> rival = RivalAt(80);
  rival->isTakedownTarget = true;
  manager->Add(&rules, rival);
  Ref<SceneObject> panel = manager->object->Child("Container")->Children()[0].get();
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

TEST_F(InRace, ThePanelOfACarRightBehindDoesNotCoverThePlayersCar) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  Ref<DriftCar> rival = RivalAt(20);
  rival->isTakedownTarget = true;
  manager->Add(&rules, rival);
  Ref<SceneObject> panel = manager->object->Child("Container")->Children()[0].get();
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
  EXPECT_TRUE(alpha() == 1 && flashes());
  Run(2.5f);
  EXPECT_EQ(alpha(), 0);
  hit(40);
  Run(3);
  EXPECT_EQ(alpha(), 1);
  EXPECT_NEAR(bar->object->FindDescendant("Fill")->Get<Image>()->rect.Width(), .4f * 130, 1);
  bar->AlwaysShow = true;
  hit(100);
  Run(.1f);
  EXPECT_FALSE(flashes()) << "it was repaired";
  Run(3);
  EXPECT_EQ(alpha(), 1);
}

TEST_F(InRace, ThePlayerSeesHowMuchDamageTheRaceAllows) {
  Ref<HUDFloatingInfoManager> manager = Create<HUDFloatingInfoManager>("FloatingInfoManager");
  manager->Add(&rules, player);
  const Ref<HUDFloatingInfoHealthBar> bar = manager->PlayerInfo()->object->Get<HUDFloatingInfoHealthBar>(Scope::Descendants);
  Run(1);
  EXPECT_EQ(bar->object->Get<CanvasGroup>()->Alpha(), 0) << "most races allow any";
  manager->RemoveAll();
  rules.damageLimit = .3f;
  manager->Add(&rules, player);
  race->SetEngineState(ENGINESTATE::starting);
  race->SetEngineState(ENGINESTATE::running);
  const auto warns = [&] { return manager->PlayerInfo()->object->FindDescendant("LowHealthIndicator")->IsActive(); };
  Run(1);
  EXPECT_EQ(bar->object->Get<CanvasGroup>()->Alpha(), 1) << "though the car is whole";
  EXPECT_NEAR(
      RectOf(*bar->object->FindDescendant("DamageLimitMarker")).AnchoredPosition().x, .7f * RectOf(*bar->object).Width(), 1);
  EXPECT_FALSE(warns());
  player->AddHealth(20 - player->Health());
  Run(.1f);
  EXPECT_TRUE(warns());
  manager->PlayerInfo()->ShowHealthGain(10);
  Run(.3f);
  EXPECT_EQ(Text(manager->PlayerInfo(), "HealthGainText"), "+10%");
  EXPECT_FALSE(warns()) << "it would lie below";
}

TEST_F(InRace, TheRankListOnlyShowsStableOrders) {
  Ref<DriftCar> rival = RivalAt(30), other = RivalAt(60);
  auto place = [&](int ofPlayer, int ofRival, int ofOther) {
    player->CurrentRacePosition = ofPlayer;
    rival->CurrentRacePosition = ofRival;
    other->CurrentRacePosition = ofOther;
  };
  place(0, 1, 2);
  Ref<HUDRankList> list = Create<HUDRankList>("RankList");
  EXPECT_FALSE(list->object->Get<HUDRankListItem>(Scope::Descendants)) << "a row of nobody, in runs without a leaderboard";
  list->SetupRace({player, rival, other});
  for (auto& row : list->object->All<HUDRankListItem>(Scope::Descendants))
    EXPECT_TRUE(row->object->FindDescendant("AvatarImage")->Get<RawImage>()->GetTexture());
  auto ranks = [&](float time) {
    race->OverrideTimeElapsed(time);
    list->TryUpdateRankings();
    std::string text;
    for (auto& row : list->object->All<HUDRankListItem>(Scope::Descendants)) text += std::to_string(row->Rank());
    return text;
  };
  place(0, 2, 1);
  EXPECT_EQ(ranks(1), "123");  // too early
  EXPECT_EQ(ranks(2.1f), "132");
  place(1, 2, 0);
  EXPECT_EQ(ranks(3), "132");
  EXPECT_EQ(ranks(3.7f), "231");
  list->UpdateListItemPositions(Transition::Instant);
  EXPECT_EQ(list->object->All<HUDRankListItem>(Scope::Descendants)[1]->rect.AnchoredPosition().y, -2 * 56);
  place(0, 0, 0);
  EXPECT_EQ(ranks(9), "231");  // positions haven't been calculated
  place(1, 2, 0);
  ranks(20);
  place(2, 1, 0);
  EXPECT_EQ(ranks(20.1f), "231");
  place(1, 2, 0);
  ranks(20.2f);
  place(1, 0, 2);
  EXPECT_EQ(ranks(20.3f), "231") << "rivals that fight would make it flicker";
  EXPECT_EQ(ranks(20.7f), "213");
  place(0, 1, 2);
  ranks(15);
  EXPECT_EQ(ranks(15.5f), "123") << "whoever drives on after a wreck does so from an earlier moment";

  const Ref<HUDRacePosition> position = Create<HUDRacePosition>("RacePosition");
  position->Initialize();
  position->FollowRankList(list);
  position->OnRacePositionChanged(3, 3);
  Run(.02f);
  EXPECT_EQ(Text(position, "ScoreText"), "01") << "the two would contradict each other";
}

TEST_F(InRace, TheRankListOfADailyRaceShowsTheLeaderboard) {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  const auto challenge = MakeShared<ChallengeInfo>(daily);
  Progress().AddEventInfo(challenge);
  Progress().currentGameMode = daily;
  const auto row = [](int place, int64_t user, int metres) {
    return Value::Map{{"position", place}, {"userID", user}, {"name", "Ada"}, {"scoreDetails", Value::Map{{"score", metres}}}};
  };
  challenge->ParseServerData(Value::Map{{"currentRound",
      Value::Map{{"leaders", Value::List{row(1, 21, 9000), row(2, Storage::User().UserID(), 8000), row(3, 23, 7000)}}}}});
  UserSettingsData::SetMetricUnits(true);
  const Ref<HUDRankList> list = Create<HUDRankList>("RankList");
  list->SetupDaily();
  std::vector<std::string> rows;
  for (auto& row : list->object->All<HUDRankListItem>(Scope::Descendants)) {
    rows.emplace_back();
    for (auto& text : row->object->All<TextLabel>(Scope::Descendants)) rows.back() += text->Text() + " ";
    EXPECT_EQ(row->object->FindDescendant("RacePositionText")->Get<TextLabel>()->GetColor() == Color(), row->Rank() != 2)
        << "the player's own";
    EXPECT_TRUE(row->object->FindDescendant("AvatarImage")->Get<RawImage>()->GetTexture());
  }
  EXPECT_THAT(rows, testing::ElementsAre("1 9.00 km  ", "2 8.00 km  ", "3 7.00 km  "));
}

TEST_F(InRace, FuryFillsItsRingAndBurnsItDown) {
  using State = HUDFuryMode::BarState;
  auto fury = player->object->Add<KovraEngine::Gameplay::EndlessTakedown::FuryMode>();
  fury->State().AutoStartOnMaxPool = false;
  Ref<HUDFuryMode> meter = Create<HUDFuryMode>("FuryMode");
  meter->Bind(race);
  EXPECT_EQ(meter->State(), State::Empty);
  fury->State().SetPool(fury->State().PoolMax() / 4);
  meter->UpdateState(Transition::Instant);
  EXPECT_EQ(meter->State(), State::Filling);
  EXPECT_NEAR(meter->object->FindDescendant("ProgressFill")->Get<Image>()->FillAmount(), .25f, .01f);
  EXPECT_NEAR(
      meter->object->FindDescendant("ProgressEnd")->Get<CanvasGroup>()->rect.AnchoredPosition().x, 56.5f, .5f);  // to the right
  fury->State().SetPoolPercentage(1);
  fury->State().Start();
  EXPECT_EQ(meter->State(), State::Burndown);
  fury->State().Stop();
  EXPECT_NE(meter->State(), State::Burndown);
  EXPECT_EQ(meter->object->FindDescendant("Container")->Transform()->LocalPosition().x, 0);
}

TEST_F(InRace, TheRevCounterShowsItsZones) {
  Ref<UITacho> tacho = Create<UITacho>("Tacho");
  auto filled = [&](const char* zone) { return tacho->object->FindDescendant(zone)->Get<Image>()->FillAmount() * 2; };
  tacho->OnTachoGameStart(MakeShared<TachoDial>(.6f, .5f, .1f, .2f));
  EXPECT_TRUE(tacho->object->IsActive());
  EXPECT_NEAR(filled("PrimaryZoneGraphic"), .4f, .001f);
  EXPECT_NEAR(filled("SecondaryZoneRightGraphic"), 0, .001f);
  tacho->Bind(MakeShared<TachoDial>(.2f, .2f, .3f, .1f));
  EXPECT_NEAR(filled("SecondaryZoneLeftGraphic"), .2f, .001f);
  auto isLit = [&](float value) {
    tacho->SetValue(value);
    Run(.5f);
    return tacho->object->FindDescendant("PrimaryHighlight")->Get<Image>()->Alpha() > .5f;
  };
  EXPECT_FALSE(isLit(.2f));
  EXPECT_TRUE(isLit(.3f));
  SendHudEvent(HUD_EVENT_TYPE::raceTachoResult, 0);
  EXPECT_FALSE(tacho->object->FindDescendant("ResultAnimation")->IsActive());
  SendHudEvent(HUD_EVENT_TYPE::raceStartCountdownEnd);
  SendHudEvent(HUD_EVENT_TYPE::raceTachoResult, 2);
  EXPECT_TRUE(tacho->object->FindDescendant("ResultAnimation")->IsActive());
  EXPECT_FALSE(tacho->object->FindDescendant("DialContainer")->IsActive());
}

TEST_F(InRace, DirtShowsAfterThePlayersHardLandingsOnly) {
  Ref<HUDLensDirt> lens = Create<HUDLensDirt>("LensDirt");
  auto blots = [&] { return std::ranges::count_if(lens->object->Children(), [](auto& blot) { return blot->IsActive(); }); };
  auto land = [&](bool isPlayer, float force) { SendHudEvent(HUD_EVENT_TYPE::land, 0, std::pair(isPlayer, force)); };
  land(false, 3);
  land(true, 0);
  EXPECT_EQ(blots(), 0);
  land(true, 2);
  const auto shown = blots();
  EXPECT_GT(shown, 2);
  Run(1);
  land(true, 2);
  EXPECT_EQ(blots(), shown);
  Run(3);
  EXPECT_EQ(blots(), 0);
  land(true, 2);
  EXPECT_GT(blots(), 2);
  lens->object->SetActive(false);
  lens->object->SetActive(true);
  EXPECT_EQ(blots(), 0);
}
