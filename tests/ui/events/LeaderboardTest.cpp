#include <atomic>
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DVersus.h"
#include "tests/HttpServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/events/LeaderboardRows.h"
#include "ui/events/LiveEventLeaderboard.h"

using namespace engine;
using UI::Popups::LeaderboardPopup;

// The leaderboard of a versus league, opened by a player on its ninth rank.
struct Leaderboards : Interface {
  Leaderboards() {
    SignIn();
    const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
    const auto standing = MakeShared<VersusInfo>(mode);
    Storage::User().ProgressData().AddEventInfo(standing);
    standing->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 380}, {"rank", 9}});
    popup = LeaderboardPopup::ShowLeaderboardPopup({}, mode, standing);
  }
  void Press(const char* tab) { popup->object->FindDescendant(tab)->Get<KovraButton>(Scope::Descendants)->onClick(); }
  bool HasRows() {
    return std::ranges::any_of(
        popup->object->All<LeaderboardPopupEntry>(Scope::Descendants), [](auto& row) { return row->object->IsActive(); });
  }
  Ref<LeaderboardPopup> popup;
};

TEST_F(Leaderboards, ShowTheLeadersAndThePlayersOwnRow) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"Qualifier", "League 01", "Global", "Respect", "01", "02"}));
  EXPECT_THAT(Texts(popup->object->FindDescendant("YourLeaderboardEntry")), testing::Contains("YOU"));
  for (auto& row : popup->object->All<LeaderboardPopupEntry>(Scope::Descendants))
    if (row->object->IsActive()) {
      EXPECT_TRUE(AvatarIn(row->object)) << row->object->name;
    }
}

TEST_F(Leaderboards, ShowDriversWithTheirCarsAndTheSelectedTab) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  const auto row = [&](size_t i) { return Shown(popup->object->All<LeaderboardPopupEntry>(Scope::Descendants).at(i)->object); };
  // Avatar, flag, name, car, and the car's performance index; then the points.
  const std::string driver = "face/[0-9]+ \\| Garage/flag_.. \\| .+ \\| <b>.+</b> .+ \\| icon/car \\| [0-9]+ \\| [0-9,]+";
  EXPECT_THAT(row(0), testing::MatchesRegex("medal/gold \\| 01 black \\| " + driver));
  EXPECT_THAT(row(3), testing::MatchesRegex("04 \\| " + driver));
  EXPECT_THAT(Shown(popup->object->FindDescendant("YourLeaderboardEntry")), testing::HasSubstr("YOU yellow"));
  for (const bool isLeft : {true, false}) {
    if (!isLeft) Press("RightTab");
    EXPECT_EQ(Shown(popup->object->FindDescendant("LeftTab")), isLeft ? "League 01 black" : "League 01");
    EXPECT_EQ(Shown(popup->object->FindDescendant("RightTab")), isLeft ? "Global" : "Global black");
  }
}

TEST_F(Leaderboards, OneLoadsAfterTheOtherWasStillLoading) {
  Press("RightTab");
  EXPECT_TRUE(world::Await([&] { return HasRows(); }));
}

TEST_F(Leaderboards, OneStaysVisibleIfTheOtherLoadsQuickly) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  Press("RightTab");
  for (int frame = 0; frame < 12; ++frame) {
    EXPECT_TRUE(HasRows()) << frame;
    world::Frames();
  }
}

TEST_F(Leaderboards, OneStaysVisibleIfTheOtherFailsInTheBackground) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  HttpServer refusing;
  refusing.Put("/.*", [](const httplib::Request&, httplib::Response& reply) {
    reply.set_content(R"({"error": 24, "message": "none"})", "text/plain");
  });
  refusing.Start();
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  Press("RightTab");
  Press("LeftTab");
  EXPECT_TRUE(world::Await([] { return Data_Common::ServerCalls().statsVersusLeaderboard()->CanStartCall(); }));
  EXPECT_TRUE(HasRows());
}

TEST_F(Leaderboards, ALoadingTextAppearsIfOneTakesLong) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  std::atomic<bool> mayAnswer = false;
  HttpServer slow;
  slow.Put("/.*", [&](const httplib::Request&, httplib::Response&) { mayAnswer.wait(false); });
  slow.Start();
  Storage::ServerSettings().SetServerURL(slow.Address() + "/");
  for (const char* tab : {"RightTab", "LeftTab", "RightTab"}) Press(tab);  // the text has to appear after a change of mind, too
  world::Play(1);
  const Ref<TextLabel> loadingText = popup->object->FindDescendant("LeaderboardEmptyLabel")->Get<TextLabel>();
  EXPECT_TRUE(loadingText->object->IsActive());
  EXPECT_EQ(loadingText->Alpha(), 1);
  mayAnswer = true;
  mayAnswer.notify_all();
}

TEST_F(Interface, ADailyLeaderboardIncludesThePlayersOwnRow) {
  SignIn();
  const int64_t me = Storage::User().UserID();
  const auto row = [](int place, int64_t user, int score) {
    return Value::Map{{"position", place}, {"userID", user}, {"name", "Ada"}, {"scoreDetails", Value::Map{{"score", score}}}};
  };
  const auto challenge = MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Takedown());
  const auto list = Create<LiveEventLeaderboard>("events/leaderboard");
  const struct {
    int64_t secondUser;  // on the second rank
    int ownRank, ownScore;
    std::string shown;
  } standings[] = {
      {.secondUser = me + 2, .ownRank = 9, .ownScore = 1500, .shown = "01 Ada 9,000, 02 Ada 8,000, 03 Ada 7,000, 09 YOU 1,500, "},
      // The player has improved since the server created the list.
      {.secondUser = me, .ownRank = 2, .ownScore = 8500, .shown = "01 Ada 9,000, 02 YOU 8,500, 03 Ada 7,000, 04 Ada 6,000, "},
  };
  for (auto& [secondUser, ownRank, ownScore, shown] : standings) {
    const Value::List leaders{row(1, me + 1, 9000), row(2, secondUser, 8000), row(3, me + 3, 7000), row(4, me + 4, 6000)};
    challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{{"leaders", leaders}}}});
    challenge->UpdateYourPlayerLeaderboardData(row(ownRank, me, ownScore));
    list->InitChallengeLeaderboard(challenge);
    world::Frames(2);
    std::string rows;
    for (auto& entry : list->object->All<LeaderboardEntryEventsPanel>(Scope::Descendants)) {
      const auto text = [&](const char* label) { return entry->object->FindDescendant(label)->Get<TextLabel>()->Text(); };
      rows += text("RankLabel") + " " + text("OpponentNameLabel") + " " + text("ScoreLabel") + ", ";
    }
    EXPECT_EQ(rows, shown);
  }
}
