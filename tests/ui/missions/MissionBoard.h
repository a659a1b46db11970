#pragma once
#include <set>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "ui/missions/MissionItem.h"
#include "ui/missions/MissionPopup.h"

// The mission board of a player who has completed the tutorials.
struct MissionBoard : Interface {
  MissionBoard() {
    SignIn();
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    Storage::User()
        .ProgressData()
        .GetVersusInfo(Data_Gameplay::Versus().Versus_4p())
        ->ParseServerData(
            engine::Value::Map{{"league", "Versus_4p_League01"}, {"score", UserTutorialData::VersusPointsToUnlockMissions}});
    int answers = 0;
    const delegateLoaded answered(this, [&](Row<DServerCall>, int) { ++answers; });
    Storage::User().GiftsData().RefreshFreeGiftsForce(answered);
    Storage::User().MissionsData().UpdateMissions(answered, {.forceRefresh = true});
    EXPECT_TRUE(world::Await([&] { return answers == 2; }));
    board = UI::Popups::MissionPopup::ShowMissionsPopup({});
    EXPECT_TRUE(world::Await([&] { return !Items().empty(); }));
  }
  std::vector<engine::Ref<UI::Popups::MissionItem>> Items() const {
    return board->object->All<UI::Popups::MissionItem>(engine::Scope::Descendants);
  }
  engine::Ref<UI::Popups::MissionPopup> board;
};
