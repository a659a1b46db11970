#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DVersus.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/events/LeaderboardRows.h"

using namespace engine;
using UI::Popups::LeaderboardPopup;

TEST_F(Interface, ABoardComesThoughTheOtherWasStillOnItsWay) {
  SignIn();
  const Row<DVersus> mode = Data_Gameplay::Versus().Versus_4p();
  const auto standing = MakeShared<VersusInfo>(mode);
  Storage::User().ProgressData().AddEventInfo(standing);
  standing->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 380}, {"rank", 9}});
  const Ref<LeaderboardPopup> popup = LeaderboardPopup::ShowLeaderboardPopup({}, mode, standing);
  ASSERT_TRUE(popup);
  popup->object->Nearest("RightTab")->Get<KovraButton>(Reach::Below)->onClick();
  const auto hasRows = [&] {
    return std::ranges::any_of(
        popup->object->All<LeaderboardPopupEntry>(Reach::Below), [](auto& row) { return row->object->IsActive(); });
  };
  EXPECT_TRUE(world::Await(hasRows));
}
