#include "ui/home/HomeScreenUserUpdater.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStoreData.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/GameEngine.h"
#include "ui/store/Purchases.h"

using namespace engine;

Routine HomeScreenUserUpdater::UpdateUserData() {
  UserData& user = Storage::User();
  const Row<DServerCall> carDetails = user.GarageData().GetMyCarsDetails();
  const Row<DServerCall> storeItems = user.StoreData().RefreshStoreIfRequired({});
  user.MissionsData().UpdateMissions();
  Purchases::Claim();               // goods that were paid for in an earlier run
  RaceSettlement::StartSettling();  // results of earlier races, which may bring a case

  // The home screen doesn't wait for these updates.
  user.SettingsData().UpdateLegacyGDPRConsent({});
  const bool comesFromRace = GameEngine::IsInstantiated();
  if (!comesFromRace) {
    user.CheckSessionUpdateTimes({});
    user.NewsData().RefreshNews({});
  }

  auto& calls = Data_Common::ServerCalls();
  const Row<DServerCall> awaitedCalls[] = {
      storeItems,
      carDetails,             // null if no car needs an update
      calls.missionsGet(),    // sent by UpdateMissions
      calls.storePurchase(),  // sent by Purchases::Claim
      calls.carAdd(),         // sent by the home screen if the player has no car
  };
  const auto isRunning = [](Row<DServerCall> call) { return call && !call->CanStartCall(); };
  while (RaceSettlement::IsSending() || std::ranges::any_of(awaitedCalls, isRunning)) co_await NextFrame();
}
