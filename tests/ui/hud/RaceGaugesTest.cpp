// Gauges that follow the cars of a race.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/takedowns/FuryMode.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/Gauges.h"
#include "tests/ui/hud/InRace.h"
#include "ui/hud/gauges/HUDBoostBar.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDLensDirt.h"
#include "ui/hud/gauges/HUDRacePosition.h"
#include "ui/hud/gauges/HUDRankList.h"
#include "ui/hud/gauges/HUDSpeedo.h"
#include "ui/hud/gauges/UITrackMap.h"

using namespace engine;
using namespace world;
using namespace UI;
using KovraEngine::DriftCar;

TEST_F(InRace, TheSpeedIsInThePlayersUnitAndZeroForAWreck) {
  constexpr float milesPerKilometer = .621371f;
  Ref<HUDSpeedo> speedo = Create<HUDSpeedo>("Speedo");
  UserSettingsData::SetMetricUnits(true);
  speedo->Bind(player);
  SetSpeed(50);
  Run(.3f);
  EXPECT_EQ(std::stoi(Text(speedo, "ValueText")), Handling().VisualSpeed());
  UserSettingsData::SetMetricUnits(false);
  speedo->UpdateValue(UI::Redraw::Always);
  EXPECT_EQ(std::stoi(Text(speedo, "ValueText")), int(float(Handling().VisualSpeed()) * milesPerKilometer));
  EXPECT_EQ(Text(speedo, "UnitText"), "mph");
  player->DidCrash = true;
  speedo->UpdateValue();
  EXPECT_EQ(Text(speedo, "ValueText"), "0");
}

// The boost bar of a car with an empty meter.
struct BoostBars : InRace {
  using State = HUDBoostBar::BarState;
  const Ref<HUDBoostBar> bar = Create<HUDBoostBar>("BoostBar");

  BoostBars() {
    Handling().RefillBoost(0);
    bar->Bind(player);
  }
  State StateWith(float boost) {
    Handling().RefillBoost(boost);
    Run(.3f);
    return bar->State();
  }
  float SegmentAlpha(size_t index) const {
    return bar->object->FindDescendant("Segments")->Children()[index]->Get<Graphic>()->Alpha();
  }
};

TEST_F(BoostBars, FillInStages) {
  EXPECT_EQ(bar->State(), State::Empty);
  EXPECT_EQ(StateWith(.14f), State::Stage1);
  // The meter is 14 % full, so 4.2 of the 30 segments are lit. It also refills a little by itself.
  EXPECT_NEAR(SegmentAlpha(3), 1, .01f);
  EXPECT_NEAR(SegmentAlpha(4), .5f, .4f);
  EXPECT_NEAR(SegmentAlpha(5), 0, .01f);
  EXPECT_EQ(StateWith(.6f), State::Stage2);
  EXPECT_EQ(StateWith(1), State::Full);
}

TEST_F(BoostBars, AdaptToTheirSizeAfterARotation) {
  StateWith(1);
  RectOf(*bar->object).SetSizeDelta({700, 48});
  Run(.5f);
  EXPECT_NEAR(bar->object->FindDescendant("Fill")->Get<engine::RectTransform>()->Width(), 700, 20);
}

TEST_F(BoostBars, BurnDownWhileTheCarBoosts) {
  StateWith(1);
  Handling().TriggerBoost();
  Run(.1f);
  EXPECT_EQ(bar->State(), State::Burndown);
  EXPECT_EQ(SegmentAlpha(0), 0);
  Handling().EndBoost({.resetMeter = true});
  Handling().RefillBoost(0);
  Run(.5f);
  EXPECT_EQ(bar->State(), State::Stage1);
  EXPECT_EQ(bar->object->Transform()->LocalScale().x, 1) << "the bar keeps the size of the boost";
}

// The map of a race with two rivals.
struct TrackMaps : InRace {
  const Ref<DriftCar> rival = RivalAt(40);
  const Ref<DriftCar> otherRival = RivalAt(80);
  const Ref<UITrackMap> map = Create<UITrackMap>("TrackMap");

  TrackMaps() { map->Bind(player); }
  const auto& Marks() const { return map->object->FindDescendant("Middle")->Children(); }
  int MarkedCars() const {
    int count = 0;
    for (auto& child : Marks())
      if (child->IsSwitchedOn() && child->name.starts_with("otherCar")) ++count;
    return count;
  }
};

TEST_F(TrackMaps, HaveTheSameScaleInBothDirections) {
  const Vector2 ahead = map->GetPositionOnMap(Position() + Vector3(0, 0, 20));
  const Vector2 toTheRight = map->GetPositionOnMap(Position() + Vector3(20, 0, 0));
  EXPECT_GT(ahead.y, 0);
  EXPECT_NEAR(ahead.y, toTheRight.x, .001f);
}

TEST_F(TrackMaps, MarkOtherCarsUntilTheyAreTakenDown) {
  EXPECT_EQ(MarkedCars(), 2);
  otherRival->DidGetTakenDown = true;
  map->UpdateMap();
  EXPECT_EQ(MarkedCars(), 1);
}

TEST_F(TrackMaps, FollowCarsThatComeAndGo) {
  SendHudEvent(HUD_EVENT_TYPE::racerDespawned, 0, otherRival);
  EXPECT_EQ(MarkedCars(), 1);
  SendHudEvent(HUD_EVENT_TYPE::racerSpawned, 0, otherRival);
  EXPECT_EQ(MarkedCars(), 2);
}

TEST_F(TrackMaps, ReuseTheirMarkers) {
  const size_t created = Marks().size();
  map->Unbind();
  map->Bind(player);
  EXPECT_EQ(Marks().size(), created);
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
  EXPECT_FALSE(Create<HUDRankList>("RankList")->object->Get<HUDRankListItem>(Scope::Descendants))
      << "a row exists before the set-up";
  const auto rows = list->object->All<HUDRankListItem>(Scope::Descendants);
  EXPECT_EQ(rows.size(), 3u);
  for (auto& row : rows) EXPECT_TRUE(row->object->FindDescendant("AvatarImage")->Get<RawImage>()->GetTexture());
}

// The list begins to change after 2 s. In the first 5 s a new order has to last for 1.5 s, later for .4 s.
TEST_F(RankLists, OnlyShowStableOrders) {
  SetPositions({0, 2, 1});
  EXPECT_EQ(RanksAt(1), "123") << "too early in the race";
  EXPECT_EQ(RanksAt(2.1f), "132");
  SetPositions({1, 2, 0});
  EXPECT_EQ(RanksAt(3), "132");
  EXPECT_EQ(RanksAt(3.7f), "231");
  list->UpdateListItemPositions(Transition::Instant);
  constexpr float rowHeight = 56;  // units, with the spacing
  EXPECT_EQ(list->object->All<HUDRankListItem>(Scope::Descendants)[1]->rect.AnchoredPosition().y, -2 * rowHeight);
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
  const auto leader = [](int place, int64_t user, int meters) {
    return Value::Map{{"position", place}, {"userID", user}, {"name", "Ada"}, {"scoreDetails", Value::Map{{"score", meters}}}};
  };
  const Value::List leaders{leader(1, 21, 9000), leader(2, Storage::User().UserID(), 8000), leader(3, 23, 7000)};
  challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"leaders", leaders}}}});
  UserSettingsData::SetMetricUnits(true);
  const Ref<HUDRankList> list = Create<HUDRankList>("RankList");
  list->SetupDaily();
  std::vector<std::string> rows;
  for (auto& row : list->object->All<HUDRankListItem>(Scope::Descendants)) {
    rows.emplace_back();
    for (auto& text : row->object->All<TextLabel>(Scope::Descendants)) rows.back() += text->Text() + " ";
    const bool isHighlighted = row->object->FindDescendant("RacePositionText")->Get<TextLabel>()->GetColor() != Color();
    const bool isPlayer = row->Rank() == 2;
    EXPECT_EQ(isHighlighted, isPlayer);
    EXPECT_TRUE(row->object->FindDescendant("AvatarImage")->Get<RawImage>()->GetTexture());
  }
  EXPECT_THAT(rows, testing::ElementsAre("1 9.00 km  ", "2 8.00 km  ", "3 7.00 km  "));
}

TEST_F(InRace, FuryFillsItsRingAndBurnsItDown) {
  using State = HUDFuryMode::BarState;
  auto& fury = player->object->Add<KovraEngine::Gameplay::EndlessTakedown::FuryMode>()->State();
  fury.AutoStartOnMaxPool = false;
  const Ref<HUDFuryMode> meter = Create<HUDFuryMode>("FuryMode");
  meter->Bind(race);
  EXPECT_EQ(meter->State(), State::Empty);

  fury.SetPool(fury.PoolMax() / 4);
  meter->UpdateState(Transition::Instant);
  EXPECT_EQ(meter->State(), State::Filling);
  EXPECT_NEAR(meter->object->FindDescendant("ProgressFill")->Get<Image>()->FillAmount(), .25f, .01f);
  const Vector2 ringEnd = RectOf(*meter->object->FindDescendant("ProgressEnd")).AnchoredPosition();
  EXPECT_NEAR(ringEnd.x, 56.5f, .5f) << "a quarter of the ring doesn't end at the right";

  fury.SetPoolPercentage(1);
  fury.Start();
  EXPECT_EQ(meter->State(), State::Burndown);
  fury.Stop();
  EXPECT_NE(meter->State(), State::Burndown);
  EXPECT_EQ(meter->object->FindDescendant("Container")->Transform()->LocalPosition().x, 0) << "the meter still trembles";
}

// The lens in front of the race, with blots after hard hits.
struct LensDirts : InRace {
  const Ref<HUDLensDirt> lens = Create<HUDLensDirt>("LensDirt");
  auto Blots() const {
    return std::ranges::count_if(lens->object->Children(), [](auto& blot) { return blot->IsActive(); });
  }
  static void Land(float force, bool isPlayer = true) { SendHudEvent(HUD_EVENT_TYPE::land, 0, std::pair(isPlayer, force)); }
};

TEST_F(LensDirts, FollowHardLandingsOfThePlayer) {
  Land(3, /*isPlayer=*/false);
  EXPECT_EQ(Blots(), 0);
  Land(0);
  EXPECT_EQ(Blots(), 0);
  Land(2);
  EXPECT_GT(Blots(), 2);
}

TEST_F(LensDirts, IgnoreFurtherLandingsUntilTheyAreGone) {
  Land(2);
  const auto shown = Blots();
  Run(1);
  Land(2);
  EXPECT_EQ(Blots(), shown);
  Run(3);
  EXPECT_EQ(Blots(), 0);
  Land(2);
  EXPECT_GT(Blots(), 2);
}

TEST_F(LensDirts, DisappearWithTheHud) {
  Land(2);
  lens->object->SetActive(false);
  lens->object->SetActive(true);
  EXPECT_EQ(Blots(), 0);
}
