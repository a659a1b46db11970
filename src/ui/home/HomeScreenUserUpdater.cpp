#include "ui/home/HomeScreenUserUpdater.h"
#include <vector>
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
  Purchases::Claim();  // purchases that were paid for in an earlier run
  RaceSettlement::StartSettling();

  // The home screen doesn't wait for the following server calls.
  user.SettingsData().UpdateLegacyGDPRConsent({});
  const bool comesFromRace = GameEngine::IsInstantiated();
  if (!comesFromRace) {
    user.CheckSessionUpdateTimes({});
    user.NewsData().RefreshNews({});
  }

  // Waits for the server calls whose results the home screen needs. For example, carAdd may add the player's first car, and a race
  // result may bring a case.
  auto& calls = Data_Common::ServerCalls();
  const std::vector<Row<DServerCall>> awaitedCalls{
      carDetails, storeItems, calls.missionsGet(), calls.carAdd(), calls.storePurchase()};
  const auto isRunning = [](Row<DServerCall> call) { return call && !call->CanStartCall(); };
  while (RaceSettlement::IsSending() || std::ranges::any_of(awaitedCalls, isRunning)) co_await NextFrame();
}
