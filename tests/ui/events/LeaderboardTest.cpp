/*
 * Checks which rows and tabs the leaderboard popup of a versus league shows, and how it behaves
 * while its data is loading. The fixture signs a player in, registers their standing and opens the
 * popup. The rows arrive later from the server, so most tests wait for them before they go on. Two
 * tests then point the game to another server, one that refuses calls or one that holds its
 * answers back, and switch tabs to see what stays visible.
 */
#include <atomic>
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DVersus.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/events/LeaderboardRows.h"

using namespace engine;
using UI::Popups::LeaderboardPopup;

namespace {

// The leaderboard of a versus league, opened by a player on its ninth rank. The left tab shows the league, the right tab all
// leagues.
struct LeagueBoard : Interface {
  Ref<LeaderboardPopup> popup;

  LeagueBoard() {
    SignIn();
    const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
    const auto standing = MakeShared<VersusInfo>(mode);
    // The standing is registered and filled before the popup opens, as the popup receives it and
    // shows the player's own row.
    Storage::User().ProgressData().AddEventInfo(standing);
    standing->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 380}, {"rank", 9}});
    popup = LeaderboardPopup::ShowLeaderboardPopup({}, mode, standing);
  }

  // Doesn't let any time pass, so a test sees the popup exactly as the press has left it, before a
  // frame or an answer.
  void Press(const char* tab) { popup->object->FindDescendant(tab)->Get<KovraButton>(Scope::Descendants)->onClick(); }

  // Describes the two tabs. The label of the selected tab is black.
  std::string ShownTabs() {
    return Shown(popup->object->FindDescendant("LeftTab")) + " | " + Shown(popup->object->FindDescendant("RightTab"));
  }

  // Searched anew on each call, because switching tabs can replace the rows.
  std::vector<Ref<LeaderboardPopupEntry>> Rows() { return popup->object->All<LeaderboardPopupEntry>(Scope::Descendants); }
  bool HasRows() { return !Rows().empty(); }
};

TEST_F(LeagueBoard, ShowsTheLeadersAndThePlayersOwnRow) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"Qualifier", "League 01", "Global", "Respect", "01", "02"}));
  EXPECT_THAT(Texts(popup->object->FindDescendant("YourLeaderboardEntry")), testing::Contains("YOU"));
  for (auto& row : Rows()) EXPECT_TRUE(AvatarIn(row->object)) << row->object->name;
}

TEST_F(LeagueBoard, ShowsDriversWithTheirCars) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  // MatchesRegex compares the whole text, so a missing or additional part of a row fails the test.
  // The escaped bars are the separators between the parts.
  const std::string driver =
      "face/[0-9]+ \\| "          // avatar
      "Garage/flag_.. \\| "       // country
      ".+ \\| "                   // name
      "<b>.+</b> .+ \\| "         // car
      "icon/car \\| [0-9]+ \\| "  // performance index
      "[0-9,]+";                  // points
  EXPECT_THAT(Shown(Rows().at(0)->object), testing::MatchesRegex("medal/gold \\| 01 black \\| " + driver));
  // The fourth row, which has neither a medal nor a black rank, unlike the first.
  EXPECT_THAT(Shown(Rows().at(3)->object), testing::MatchesRegex("04 \\| " + driver));
  EXPECT_THAT(Shown(popup->object->FindDescendant("YourLeaderboardEntry")), testing::HasSubstr("YOU yellow"));
}

TEST_F(LeagueBoard, MarksTheSelectedTab) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  EXPECT_EQ(ShownTabs(), "League 01 black | Global");
  Press("RightTab");
  EXPECT_EQ(ShownTabs(), "League 01 | Global black");
}

TEST_F(LeagueBoard, TheOtherTabCanBeOpenedWhileTheFirstOneIsLoading) {
  // Deliberately doesn't wait for rows first, so the call for the left tab may still be running
  // when the right one is pressed.
  Press("RightTab");
  EXPECT_TRUE(world::Await([&] { return HasRows(); }));
  EXPECT_EQ(ShownTabs(), "League 01 | Global black") << "the press was ignored";
}

TEST_F(LeagueBoard, StaysVisibleIfTheOtherTabLoadsQuickly) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  Press("RightTab");
  // The first check comes directly after the press, before any frame. A popup that cleared its
  // rows until the new ones arrive would fail here.
  for (int frame = 0; frame < 12; ++frame) {
    EXPECT_TRUE(HasRows()) << frame;
    world::Frames();
  }
}

TEST_F(LeagueBoard, StaysVisibleIfTheOtherTabFailsInTheBackground) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  // Begins only after the league's rows have loaded, so that just the call for the other tab
  // fails.
  const RefusingServer refusing;
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  Press("RightTab");
  // Returns to the loaded tab before the call of the right tab has failed. The failure then
  // concerns a tab that isn't shown and must not remove the visible rows.
  Press("LeftTab");
  EXPECT_TRUE(world::Await([] { return !IsCallRunning(Data_Common::ServerCalls().statsVersusLeaderboard()); }));
  EXPECT_TRUE(HasRows());
}

TEST_F(LeagueBoard, ALoadingTextAppearsIfATabTakesLong) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  // Declared before the server, so it is destroyed after it. The server's threads wait on this
  // variable.
  std::atomic<bool> mayAnswer = false;
  HttpServer slow;  // answers only when the test allows it
  // Blocks as long as the value is false. Once it is true, waiting calls and later ones get
  // through at once.
  slow.Put("/.*", [&](const httplib::Request&, httplib::Response&) { mayAnswer.wait(false); });
  slow.Start();
  Storage::ServerSettings().SetServerURL(slow.Address() + "/");
  for (const char* tab : {"RightTab", "LeftTab", "RightTab"}) Press(tab);  // the text must appear even after switching back
  world::Play(1);
  const Ref<TextLabel> loadingText = popup->object->FindDescendant("LeaderboardEmptyLabel")->Get<TextLabel>();
  EXPECT_TRUE(loadingText->object->IsActive());
  EXPECT_EQ(loadingText->Alpha(), 1);

  // The value has to change before the notification, because a woken thread checks it again and
  // would go back to waiting if it were still false.
  mayAnswer = true;
  mayAnswer.notify_all();
}

}  // namespace
