#include <atomic>
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DVersus.h"
#include "tests/HttpServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/events/LeaderboardRows.h"

using namespace engine;
using UI::Popups::LeaderboardPopup;

struct Boards : Interface {
  Boards() {
    SignIn();
    const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
    const auto standing = MakeShared<VersusInfo>(mode);
    Storage::User().ProgressData().AddEventInfo(standing);
    standing->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 380}, {"rank", 9}});
    popup = LeaderboardPopup::ShowLeaderboardPopup({}, mode, standing);
  }
  void Press(const char* tab) { popup->object->Nearest(tab)->Get<KovraButton>(Reach::Below)->onClick(); }
  bool HasRows() {
    return std::ranges::any_of(
        popup->object->All<LeaderboardPopupEntry>(Reach::Below), [](auto& row) { return row->object->IsActive(); });
  }
  Ref<LeaderboardPopup> popup;
};

TEST_F(Boards, SayWhoLeadsAndWhereOneStands) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"Qualifier", "League 01", "Global", "Respect", "01", "02"}));
  EXPECT_THAT(Texts(popup->object->Nearest("YourLeaderboardEntry")), testing::Contains("YOU"));
}

TEST_F(Boards, OneComesThoughTheOtherWasStillOnItsWay) {
  Press("RightTab");
  EXPECT_TRUE(world::Await([&] { return HasRows(); }));
}

TEST_F(Boards, OneStaysWhileTheOtherComesAtOnce) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  Press("RightTab");
  for (int frame = 0; frame < 12; ++frame) {
    EXPECT_TRUE(HasRows()) << frame;
    world::Frames();
  }
}

TEST_F(Boards, OneStaysThoughTheOtherFailsThatWasLeft) {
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

TEST_F(Boards, WhoWaitsForOneIsToldSo) {
  ASSERT_TRUE(world::Await([&] { return HasRows(); }));
  std::atomic<bool> isSeen = false;
  HttpServer slow;
  slow.Put("/.*", [&](const httplib::Request&, httplib::Response&) { isSeen.wait(false); });
  slow.Start();
  Storage::ServerSettings().SetServerURL(slow.Address() + "/");
  for (const char* tab : {"RightTab", "LeftTab", "RightTab"}) Press(tab);
  world::Play(1);
  const Ref<TextLabel> told = popup->object->Nearest("LeaderboardEmptyLabel")->Get<TextLabel>();
  EXPECT_TRUE(told->object->IsActive() && told->Alpha() == 1);
  isSeen = true;
  isSeen.notify_all();
}
