/*
 * Tracks a car's damage while it is repaired over time, and requests faster repairs. Both
 * ParseCarDamage overloads lead to the same state: repairTimer counts the percentage down, and
 * timeRepairFinished holds the time at which it reaches 0. They are set and cleared together, and
 * the queries derive their answers from them and the current time. Repair requests end in
 * OnCarRepaired, which parses the new state or, if the server disagrees about the car, fetches it
 * again through ResyncRepair.
 */
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Frame.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/data/store/Prices.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/ServerSyncTimersManager.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"

using Analytics::Utilities, engine::Value;

// ---- state

float UserCarData::Damage() const { return repairTimer ? float(repairTimer->Current()) * .01f : 0; }
// The limit is a fraction like Damage(), and a car exactly at the limit can't be driven. A running
// repair alone doesn't prevent driving.
bool UserCarData::IsCarDrivable() const { return Damage() < Data_Upgrades::Settings().Globals()->carDamageLimit; }
// Negative once the repair is over, and also without a repair, when timeRepairFinished is 0.
int64_t UserCarData::TimeToRepair() const { return timeRepairFinished - UnbiasedTime::Now(); }
// Either sign is enough: the timer has reached 0, or the finishing time has passed. An undamaged
// car counts as finished too.
bool UserCarData::IsRepairFinished() const { return Damage() <= 0 || TimeToRepair() < 0; }
// With the timer at 30, Damage() is 0.3 and the result is 0.7.
float UserCarData::RepairPercent() const { return IsRepairInProgress() ? 1 - Damage() : 1; }

// Uses the damage at the moment of the call, which the timer counts down, so ask again rather than
// keep an old result.
int UserCarData::RepairCost() const {
  const auto fullCost = DUpgradeData::GertRepairCost(DCar(), upgradeLevel);
  return Prices::Repair(Damage(), fullCost, Data_Upgrades::Settings().Globals()->carRepairMinCost);
}

// ---- server responses

void UserCarData::ParseCarDamage(const Value& data) {
  // Data without a damage value says nothing about the car's state, so the current timer stays.
  if (!data["damage"].IsNumber()) return;
  constexpr double maxInterval = 1e9;  // s; a longer one could overflow in ticks
  const double seconds = std::clamp(data["changeInterval"].AsDouble(), 0., maxInterval);
  const auto interval = int64_t(seconds * engine::Clock::TicksPerSecond);
  const int64_t next = data["next"].AsLong();  // Unix time at which the damage decreases; absent if the repair begins now
  // Without a usable time from the server, the first decrease is due one full interval from now.
  const int64_t nextRepair = next >= 1 ? DateTimeHelpers::UnixTimeToTicks(next) : UnbiasedTime::Now() + interval;
  ParseCarDamage(data["damage"].AsInt(), nextRepair, interval);
  // Must follow the parsing, because it stores what the new timer reports.
  SetDamageCache();
}

void UserCarData::ParseCarDamage(int damage, int64_t nextRepair, int64_t interval) {
  const bool isUndamaged = damage < 1 || nextRepair < 1;  // nextRepair 0: the device has stored no damage
  if (isUndamaged) {
    // Timers are registered by guid, so dropping the pointer alone would leave the manager's entry
    // in place.
    ServerSyncTimersManager::ClearTimer(guid);
    repairTimer = nullptr;
    timeRepairFinished = 0;
  } else {
    repairTimer = ServerSyncTimersManager::SyncTimerForCarRepair(guid, damage, nextRepair, interval, {});
    timeRepairFinished = repairTimer->GetTimeWhenWillReachValue(0);
  }
}

void UserCarData::SetDamageCache() const {
  // Without a timer, three zeros are stored, which LoadCache passes to ParseCarDamage and gets an
  // undamaged car.
  Storage::Set(Key("damageAmount"), repairTimer ? repairTimer->Current() : 0);
  Storage::Set(Key("damageNext"), repairTimer ? repairTimer->TimeChangesNext() : int64_t(0));
  Storage::Set(Key("damageInterval"), repairTimer ? repairTimer->ChangeInterval() : int64_t(0));
}

// ---- repairs

void UserCarData::InstantRepairCar(const Callback& callback) {
  // The repair may have ended just before the player asked for it. Nothing is charged then, and
  // the callback gets SUCCESS with a null call.
  if (!IsRepairInProgress()) return callback(nullptr, ErrorCode::SUCCESS);
  const int cost = Storage::User().InFreeRepairPeriod() ? 0 : RepairCost();
  // The negative amount is what the player pays; in the free period it is 0, but the item is still
  // sent.
  const Value price = RewardData::CompileItemsForServer(Data_Common::CurrencyRewards().Cash(), -cost);
  Call(Data_Common::ServerCalls().carRepairNow(), {guid, price}, callback, &UserCarData::OnCarRepaired);
}

void UserCarData::SpeedUpRepair(const Callback& callback) {
  if (!IsRepairInProgress()) return callback(nullptr, ErrorCode::SUCCESS);
  Call(Data_Common::ServerCalls().carSpeedupRepair(), {guid}, callback, &UserCarData::OnCarRepaired);
}

void UserCarData::OnCarRepaired(Row<DServerCall> item, int error, const Callback& callback) {
  const bool isOutOfSync = error == ErrorCode::REPAIRS_NO_LONGER_FREE || error == ErrorCode::CAR_NOT_DAMAGED;
  // ResyncRepair takes over the callback, so returning here keeps it from being called twice.
  if (isOutOfSync) return ResyncRepair(error, callback);
  if (error == ErrorCode::SUCCESS && item->ContainsKey("carDetails")) {
    ParseServerCarData(item->GetData()["carDetails"]);
    // LogEvent takes no arguments, so the car and the price are put into the shared analytics
    // state first. The car's data is parsed before that.
    Utilities::SetCar(*DCar());
    Utilities::TRANSACTION_CASH = item->PassedData()["items"]["c_Cash"].AsInt();  // the price, which is negative; 0 if it was free
    Data_Common::Tracking().Event_Metric_Car_Repair()->LogEvent();
  }
  callback(item, error);
}

// In both cases, the caller's callback gets the result of the last refresh instead of the error
// that led here.
void UserCarData::ResyncRepair(int error, const Callback& callback) {
  isDataInitialised = false;  // makes GetMyCarsDetails fetch the damage and the level, on which the price depends
  UserData& user = Storage::User();
  if (error == ErrorCode::CAR_NOT_DAMAGED) {  // no message: the player wanted a repaired car, and has one
    user.GarageData().GetMyCarsDetails({}, callback);
    return;
  }

  ShowUnhandledError("Repair data out of sync. Will be resynced", error, {.altMessage = Data_UI::MessagePopup().Error_Sync_Dev()});
  // The progress of the missions is out of date as well. The callback is called once both have been refreshed.
  user.GarageData().GetMyCarsDetails({}, engine::To(&user, [callback](Row<DServerCall>, int) {
    // The result of fetching the cars is ignored, so the missions are refreshed even if that
    // failed, and the callback is still passed on.
    Storage::User().MissionsData().UpdateMissions(callback, {.forceRefresh = true});
  }));
}

// ---- not called by the game yet

float UserCarData::RepairTime() const { return DUpgradeData::GetRepairTime(DCar(), upgradeLevel) * Damage(); }
