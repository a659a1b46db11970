// The list of the cars in their present order, or of the leaders of a daily race.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "tests/ui/hud/RaceGauges.h"
#include "ui/hud/gauges/HUDRacePosition.h"
#include "ui/hud/gauges/HUDRankList.h"

using namespace engine;
using namespace UI;
using KovraEngine::DriftCar;

// ---- the cars of a race

// A race of three cars with its rank list. The list begins to change after 2 s. In the first 5 s a new order has to last for 1.5 s,
// later for .4 s.
struct RankLists : RaceGauges {
  const Ref<DriftCar> rival = AddRivalAt(30);
  const Ref<DriftCar> otherRival = AddRivalAt(60);
  const Ref<HUDRankList> list = Create<HUDRankList>("RankList");

  RankLists() {
    SetRanks("123");
    list->SetupRace({player, rival, otherRival});
  }
  // Sets the positions of the player, the rival and the other rival in the race: "231" if the other rival leads.
  void SetRanks(const std::string& ranks) const {
    const auto positionOf = [&](size_t car) { return ranks.at(car) - '1'; };  // from 0
    player->CurrentRacePosition = positionOf(0);
    rival->CurrentRacePosition = positionOf(1);
    otherRival->CurrentRacePosition = positionOf(2);
  }
  // Returns the ranks of the three cars that the list shows at this time of the race, in s.
  std::string ShownRanksAt(float time) const {
    race->OverrideTimeElapsed(time);
    list->TryUpdateRankings();
    std::string ranks;
    for (auto& row : list->object->All<HUDRankListItem>(Scope::Descendants)) ranks += std::to_string(row->Rank());
    return ranks;
  }
};

TEST_F(RankLists, HaveARowWithAnAvatarForEachCar) {
  const auto rows = list->object->All<HUDRankListItem>(Scope::Descendants);
  EXPECT_EQ(rows.size(), 3u);
  for (auto& row : rows) EXPECT_TRUE(AvatarIn(row->object));
}

TEST_F(RankLists, AreEmptyBeforeTheirSetUp) {
  EXPECT_FALSE(Create<HUDRankList>("RankList")->object->Get<HUDRankListItem>(Scope::Descendants));
}

TEST_F(RankLists, ChangeSlowlyAtTheStart) {
  SetRanks("132");
  EXPECT_EQ(ShownRanksAt(1), "123") << "too early in the race";
  EXPECT_EQ(ShownRanksAt(2.1f), "132");
  SetRanks("231");
  EXPECT_EQ(ShownRanksAt(3), "132");
  EXPECT_EQ(ShownRanksAt(3.7f), "231");
}

TEST_F(RankLists, IgnoreBriefChanges) {
  SetRanks("231");
  ShownRanksAt(20);
  SetRanks("321");
  EXPECT_EQ(ShownRanksAt(20.1f), "231");
  SetRanks("231");
  ShownRanksAt(20.2f);
  SetRanks("213");
  EXPECT_EQ(ShownRanksAt(20.3f), "231") << "the new order is shown at once";
  EXPECT_EQ(ShownRanksAt(20.7f), "213");
}

TEST_F(RankLists, StayUntilTheRaceHasCalculatedItsPositions) {
  SetRanks("111");
  EXPECT_EQ(ShownRanksAt(9), "123");
}

// Continuing after a wreck sets the race time back.
TEST_F(RankLists, AreUpdatedWhenTheRaceTimeIsSetBack) {
  SetRanks("213");
  ShownRanksAt(20);
  SetRanks("123");
  ShownRanksAt(15);
  EXPECT_EQ(ShownRanksAt(15.5f), "123");
}

TEST_F(RankLists, MoveTheirRowsToTheirRanks) {
  SetRanks("231");
  ShownRanksAt(20);
  list->UpdateListItemPositions(Transition::Instant);
  const auto rows = list->object->All<HUDRankListItem>(Scope::Descendants);
  constexpr float rowHeight = 56;  // units, with the spacing
  EXPECT_EQ(rows[0]->rect.AnchoredPosition().y, -1 * rowHeight);
  EXPECT_EQ(rows[1]->rect.AnchoredPosition().y, -2 * rowHeight);
  EXPECT_EQ(rows[2]->rect.AnchoredPosition().y, 0);
}

TEST_F(RankLists, DetermineTheDisplayedPosition) {
  ShownRanksAt(15);
  const Ref<HUDRacePosition> position = Create<HUDRacePosition>("RacePosition");
  position->Initialize();
  position->FollowRankList(list);
  position->OnRacePositionChanged(/*position=*/3, /*totalRacers=*/3);
  Run(.02f);
  EXPECT_EQ(Text(position, "ScoreText"), "01");
}

// ---- the leaders of a daily race

// Test fixture: the player is second on the leaderboard.
struct DailyRankLists : RaceGauges {
  const Ref<HUDRankList> list = Create<HUDRankList>("RankList");

  DailyRankLists() {
    const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
    const auto challenge = MakeShared<ChallengeInfo>(daily);
    Progress().AddEventInfo(challenge);
    Progress().currentGameMode = daily;
    UserSettingsData::SetMetricUnits(true);
    const Value::List leaders{
        Leader(/*position=*/1, /*userID=*/21, /*meters=*/9000),
        Leader(/*position=*/2, Storage::User().UserID(), /*meters=*/8000),
        Leader(/*position=*/3, /*userID=*/23, /*meters=*/7000),
    };
    challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"leaders", leaders}}}});
    list->SetupDaily();
  }
  static Value Leader(int position, int64_t userID, int meters) {
    return Value::Map{{"position", position}, {"userID", userID}, {"name", "Ada"}, {"scoreDetails", Value::Map{{"score", meters}}}};
  }
  std::vector<Ref<HUDRankListItem>> Rows() const { return list->object->All<HUDRankListItem>(Scope::Descendants); }
};

TEST_F(DailyRankLists, ShowRankAndDistance) {
  std::vector<std::string> rows;
  for (auto& row : Rows()) {
    const std::vector<std::string> texts = Texts(row->object);
    rows.push_back(texts.at(0) + ": " + texts.at(1));
    EXPECT_TRUE(AvatarIn(row->object));
  }
  EXPECT_THAT(rows, testing::ElementsAre("1: 9.00 km", "2: 8.00 km", "3: 7.00 km"));
}

TEST_F(DailyRankLists, HighlightThePlayer) {
  for (auto& row : Rows()) {
    const bool isHighlighted = Part(row, "RacePositionText")->Get<TextLabel>()->GetColor() != Color();
    const bool isPlayer = row->Rank() == 2;
    EXPECT_EQ(isHighlighted, isPlayer) << "at rank " << row->Rank();
  }
}
