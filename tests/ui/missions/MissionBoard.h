/*
 * Signs a player in, completes the tutorials, loads gifts and missions from the server and then
 * opens the board, so that a test begins with a filled list. Opening replaces the board reference,
 * so items and parts taken from the previous popup belong to the old one. A test that changes the
 * profile directly calls Reopen to get a board built from the new data.
 */
#pragma once
#include <string>
#include <vector>
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserMissionsData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/missions/TestMissions.h"
#include "ui/missions/MissionItem.h"
#include "ui/missions/MissionPopup.h"

// The mission board of a player who has completed the tutorials.
struct MissionBoard : Interface {
  MissionBoard() {
    SignIn();
    UserData& user = Storage::User();
    user.TutorialData().SetAllTutorialsAsCompleted();
    UnlockMissions();
    AwaitSuccess([&](auto answer) { user.GiftsData().RefreshFreeGiftsForce(answer); });
    AwaitSuccess([&](auto answer) { user.MissionsData().UpdateMissions(answer, {.forceRefresh = true}); });
    Open();
  }
  void Open() {
    board = UI::Popups::MissionPopup::ShowMissionsPopup({});
    EXPECT_TRUE(world::Await([&] { return !Items().empty(); }));
  }
  void Reopen() {
    CloseAllPopups();
    Open();
  }
  std::vector<engine::Ref<UI::Popups::MissionItem>> Items() const {
    return board->object->All<UI::Popups::MissionItem>(engine::Scope::Descendants);
  }
  bool Shows(const char* part) const { return board->object->FindDescendant(part)->IsActive(); }  // part: name of an object

  // Claims the mission as if the player had reached its goal.
  void CompleteAndClaim(engine::Ref<UI::Popups::MissionItem> item) {
    // Kept before the press, since the item can show another mission once this one is claimed.
    const engine::Shared<MissionData> mission = item->Mission();
    mission->SetProgress(mission->Required());
    item->SetData(mission);
    item->OnPressed();
    EXPECT_TRUE(world::Await([&] { return mission->IsClaimed(); }));
  }

  engine::Ref<UI::Popups::MissionPopup> board;
};
