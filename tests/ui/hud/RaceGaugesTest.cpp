// Gauges that follow the cars of a race.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/takedowns/FuryMode.h"
#include "tests/race/RaceBench.h"
#include "tests/race/TachoDial.h"
#include "tests/ui/hud/Gauges.h"
#include "tests/ui/hud/InRace.h"
#include "ui/hud/gauges/HUDBoostBar.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDLensDirt.h"
#include "ui/hud/gauges/HUDRacePosition.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/gauges/HUDSpeedo.h"
#include "ui/hud/gauges/UITacho.h"
#include "ui/hud/gauges/UITrackMap.h"
#include "ui/hud/markers/HUDFloatingInfoHumanOpponent.h"

using namespace engine;
using namespace world;
using namespace UI;
using KovraEngine::DriftCar;

TEST_F(InRace, TheSpeedIsInThePlayersUnitAndZeroForAWreck) {
  Ref<HUDSpeedo> speedo = Create<HUDSpeedo>("Speedo");
  UserSettingsData::SetMetricUnits(true);
  speedo->Bind(player);
  SetSpeed(50);
  Run(.3f);
  const int kilometres = std::stoi(Text(speedo, "ValueText"));
  EXPECT_GT(kilometres, 100);
  UserSettingsData::SetMetricUnits(false);
  speedo->UpdateValue(UI::Redraw::Always);
  EXPECT_EQ(std::stoi(Text(speedo, "ValueText")), int(float(Handling().VisualSpeed()) * .621371f));
  EXPECT_EQ(Text(speedo, "UnitText"), "mph");
  player->DidCrash = true;
  speedo->UpdateValue();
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

// A race of three cars with its rank list.
struct RankLists : InRace {
  Ref<DriftCar> rival = RivalAt(30);
  Ref<DriftCar> otherRival = RivalAt(60);
  Ref<HUDRankList> list = Create<HUDRankList>("RankList");

  RankLists() {
    SetPositions({0, 1, 2});
    list->SetupRace({player, rival, otherRival});
  }
  void SetPositions(std::array<int, 3> positions) {  // from 0: of the player, the rival, and the other rival
    player->CurrentRacePosition = positions[0];
    rival->CurrentRacePosition = positions[1];
    otherRival->CurrentRacePosition = positions[2];
  }
  std::string RanksAt(float time) {  // the displayed ranks of the three cars; time: s of the race
    race->OverrideTimeElapsed(time);
    list->TryUpdateRankings();
    std::string ranks;
    for (auto& row : list->object->All<HUDRankListItem>(Scope::Descendants)) ranks += std::to_string(row->Rank());
    return ranks;
  }
};

TEST_F(RankLists, HaveARowWithAnAvatarForEachCar) {
  EXPECT_FALSE(Create<HUDRankList>("RankList")->object->Get<HUDRankListItem>(Scope::Descendants)) << "no row before the set-up";
  const auto rows = list->object->All<HUDRankListItem>(Scope::Descendants);
  EXPECT_EQ(rows.size(), 3u);
  for (auto& row : rows) EXPECT_TRUE(row->object->FindDescendant("AvatarImage")->Get<RawImage>()->GetTexture());
}

TEST_F(RankLists, OnlyShowStableOrders) {
  SetPositions({0, 2, 1});
  EXPECT_EQ(RanksAt(1), "123") << "too early in the race";
  EXPECT_EQ(RanksAt(2.1f), "132");
  SetPositions({1, 2, 0});
  EXPECT_EQ(RanksAt(3), "132");
  EXPECT_EQ(RanksAt(3.7f), "231");
  list->UpdateListItemPositions(Transition::Instant);
  EXPECT_EQ(list->object->All<HUDRankListItem>(Scope::Descendants)[1]->rect.AnchoredPosition().y, -2 * 56);
  SetPositions({0, 0, 0});
  EXPECT_EQ(RanksAt(9), "231") << "positions haven't been calculated";
}

TEST_F(RankLists, IgnoreBriefChanges) {
  SetPositions({1, 2, 0});
  RanksAt(20);
  SetPositions({2, 1, 0});
  EXPECT_EQ(RanksAt(20.1f), "231");
  SetPositions({1, 2, 0});
  RanksAt(20.2f);
  SetPositions({1, 0, 2});
  EXPECT_EQ(RanksAt(20.3f), "231");
  EXPECT_EQ(RanksAt(20.7f), "213");
}

// Continuing after a wreck sets the race time back.
TEST_F(RankLists, AreUpdatedWhenTheRaceTimeIsSetBack) {
  SetPositions({1, 0, 2});
  RanksAt(20);
  SetPositions({0, 1, 2});
  RanksAt(15);
  EXPECT_EQ(RanksAt(15.5f), "123");
}

TEST_F(RankLists, DetermineTheDisplayedPosition) {
  RanksAt(15);
  const Ref<HUDRacePosition> position = Create<HUDRacePosition>("RacePosition");
  position->Initialize();
  position->FollowRankList(list);
  position->OnRacePositionChanged(3, 3);
  Run(.02f);
  EXPECT_EQ(Text(position, "ScoreText"), "01");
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
        << "only the player's row is highlighted";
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
