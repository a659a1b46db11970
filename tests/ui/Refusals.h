#pragma once
#include <algorithm>
#include <string>
#include <vector>
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/OwnCar.h"
#include "tests/ui/missions/TestMissions.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"

// Test fixture: the player has everything needed for the tested actions, but the server answers each call with an error.
struct Refusals : Interface {
  static constexpr int refusal = RefusingServer::errorCode;

  Refusals() {
    SignIn();
    GiveEverythingNeeded();
    Go(UIScreenType::Home);
    UseRefusingServer();
  }

  static void GiveEverythingNeeded() {
    using namespace engine;
    UserData& user = Storage::User();
    user.TutorialData().ForceSetAllTutorialProgressComplete();
    UnlockMissions();
    AwaitSuccess([&](auto answer) { user.GarageData().AddCar(Data_Cars::car().civic(), answer); });
    AwaitSuccess([&](auto answer) { user.StoreData().RefreshStoreNow(answer); });

    // A case in slot 0, missions to skip, and gifts to claim
    AwaitSuccess([&](auto answer) { user.CaseData().SetCaseAsPending(Data_Common::SlotCases().Rare(), answer); });
    AwaitSuccess([&](auto answer) { user.CaseData().SetCaseInSlot(user.CaseData().GetNextPendingSlotCase(), answer); });
    AwaitSuccess([&](auto answer) { user.MissionsData().UpdateMissions(answer, {.forceRefresh = true}); });
    AwaitSuccess([&](auto answer) { user.GiftsData().RefreshFreeGiftsForce(answer); });

    // Money, and cards for upgrades
    user.InventoryData().ParseItem(Data_Common::CurrencyRewards().Star(), 1'000);
    user.InventoryData().ParseItem(Data_Common::CurrencyRewards().Cash(), 1'000'000);
    user.InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 10'000);
    user.InventoryData().ParseItem(Data_Cars::car().civic().Get(), 500);

    // A wrecked car. Its repair can be sped up.
    OwnCar(R"({"name": "escort", "display": "Car=escort", "damage": 99, "changeInterval": 60})");
  }

  // ---- servers
  static void UseOwnServer() { Storage::ServerSettings().SetServerURL(""); }  // the game's own, which refuses nothing
  void UseRefusingServer() { Storage::ServerSettings().SetServerURL(refusingServer.Address() + "/"); }
  // Performs an action that needs a server which refuses nothing.
  template <class F> void WithOwnServer(F action) {
    UseOwnServer();
    action();
    UseRefusingServer();
  }

  // Returns the player's car of this model.
  static engine::Shared<UserCarData> Car(Row<DCar> car) {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include);
  }

  // ---- the message about the error
  engine::Ref<UI::Popups::MessagePopup> Message() const {
    return popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
  }
  bool TellsError() const {
    const std::vector<std::string> texts = Message() ? Texts(Message()->object) : std::vector<std::string>();
    return std::ranges::any_of(texts, [](auto& text) { return text.find(std::to_string(refusal)) != text.npos; });
  }
  // Expects a message about the error, and closes it.
  void ConfirmError() {
    ASSERT_TRUE(world::Await([&] { return TellsError(); }, 5));
    EXPECT_TRUE(world::Await([] { return !UI::Spinner::IsVisible(); }, 5));
    world::Play(1);
    Message()->OnConfirmPressed();
    world::Play(1);
  }

 private:
  const RefusingServer refusingServer;
};
