/*
 * Turns changes to the player's belongings into server calls, and takes the resulting totals from
 * the responses. The public methods for changes lead to SendRewardsToServer with a RewardData,
 * then to Call, and the response to ParseInventoryItemsChanged, which other classes also use for
 * their own calls. Sending a change alters no amount here, so the getters return the old amounts
 * until the response has been parsed. If a listener of OnShortage takes over, the callback isn't
 * called for that response.
 */
#include "game/profile/UserInventoryData.h"
#include "core/QuonLog.h"
#include "core/extensions/EnumHelpers.h"
#include "game/data/player/UnlockCriteriaHelper.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/upgrades/Powerups.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/services/ServerAds.h"
#include "toolkit/framework/Spinner.h"

using engine::Value;
using UI::Spinner;

template <class Map> static int CountOf(const Map& counts, const typename Map::key_type& item) {
  // An item that the player has never had is missing from the map and counts as 0. Looking it up
  // with find adds no entry.
  const auto found = counts.find(item);
  return found == counts.end() ? 0 : found->second;
}

int UserInventoryData::GetCurrencyAmount(eCurrencyType currency) const { return CountOf(currencies, currency); }
int UserInventoryData::GetNumberOfCarCards(const std::string& cardID) const { return CountOf(carCards, cardID); }
int UserInventoryData::GetNumberOfCarCards(Row<DCar> card) const { return CountOf(carCards, card->id); }
int UserInventoryData::GetNumberOfPowerup(const std::string& powerupID) const { return CountOf(powerups, powerupID); }
int UserInventoryData::GetNumberOfPowerup(Row<DPowerup> powerup) const { return CountOf(powerups, powerup->id); }

// ---- changes

void UserInventoryData::ChangeCurrencyAmount(eCurrencyType currency, int change, const Callback& callback) {
  SendRewardsToServer(DRewardable::GetRewardForCurrency(currency), change, callback);
}
void UserInventoryData::SendRewardsToServer(Row<DRewardable> reward, int amount, const Callback& callback) {
  RewardData changes;
  changes.AddRewards(reward, amount);
  SendRewardsToServer(changes, callback);
}
void UserInventoryData::SendRewardsToServer(const RewardData& rewardData, const Callback& callback) {
  const auto [items, newCars, carParts] = rewardData.CompileRewardsForServer();
  const bool isEmpty = !items.Count() && !newCars.Count() && !carParts.Count();
  // With nothing to send, the callback runs at once, before this method returns, and gets null
  // instead of a call.
  if (isEmpty) return callback(nullptr, ErrorCode::SUCCESS);
  // The call takes the lists by position, in another order than they are compiled: the parts come
  // before the new cars.
  Call(Data_Common::ServerCalls().profileUpdateInventory(), {items, carParts, newCars}, callback);
}
void UserInventoryData::RefreshInventory(const Callback& callback) {
  Call(Data_Common::ServerCalls().profileGetInventory(), {}, callback);
}

void UserInventoryData::Call(Row<DServerCall> call, Value::List values, const Callback& callback) {
  Spinner::Show();
  call->Call(std::move(values), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    // Hidden before parsing, so that the spinner is gone when a listener of OnShortage opens its
    // popup or the callback runs.
    Spinner::Hide();
    if (ParseInventoryItemsChanged(item, error)) callback(item, error);
  }));
}

// ---- server responses

bool UserInventoryData::ParseInventoryItemsChanged(Row<DServerCall> call, int error) {
  if (!call) return true;
  if (error == ErrorCode::INVENTORY_VALUE_BELOW_ZERO) {
    // Stays false if no listener makes an offer, and the shortage then goes to the caller like
    // other errors. A listener has to set it before returning, because it is read right after the
    // event.
    bool isCurrencyOffered = false;
    OnShortage(call, isCurrencyOffered);  // may set isCurrencyOffered
    return !isCurrencyOffered;
  }
  if (error != ErrorCode::SUCCESS) return true;

  const Value& data = call->GetData();
  ParseItems(data["items"]);
  if (data["adServe"].IsMap()) ServerAds::Initialize(data["adServe"]);  // a purchase can remove the adverts
  UserGarageData& garage = Storage::User().GarageData();
  garage.ParseNewCars(call, error);
  garage.ParseCustomiseParts(call);
  return true;
}

void UserInventoryData::ParseItems(const Value& items) {
  // An invalid entry is logged here rather than thrown further, so the adverts, cars and parts in
  // the same response are still processed.
  try {
    for (auto& [reward, total] : RewardData::ParseServerReturnedRewards(items)) ParseItem(reward, total);
  } catch (const std::invalid_argument& e) {
    QuonLog::LogError(std::string("The inventory can't be updated: ") + e.what());
  }
}

// Ignores parts, which are rewards, too: UnlockedParts has them.
void UserInventoryData::ParseItem(Row<DRewardable> reward, int total) {
  // The total replaces the old count and isn't added to it: with 5 cards here and a total of 7,
  // the count becomes 7. Parsing the same response twice therefore does no harm.
  if (reward->rewardType == eRewardType::Currency) {
    SetCurrencyAmount(EnumHelpers::ToEnum(reward->id, eCurrencyType::None), total);
  } else if (reward->rewardType == eRewardType::Car) {
    carCards[reward->id] = total;
    SetDict("inv_carCards", carCards);
  } else if (reward->rewardType == eRewardType::Powerup) {
    powerups[reward->id] = total;
    SetDict("inv_powerups", powerups);
  }
}

void UserInventoryData::SetCurrencyAmount(eCurrencyType currency, int amount) {
  if (currency == eCurrencyType::None) return;  // a currency unknown to this version
  // Keeps the amount from 0 to MAX_CURRENCY: -5 becomes 0, and 2,100,000,000 becomes
  // 2,000,000,000.
  currencies[currency] = std::clamp(amount, 0, MAX_CURRENCY);
  // The level is derived from a currency. It is calculated after the amount is stored and before
  // the event, so that listeners find both up to date.
  if (currency == eCurrencyType::Level) Storage::User().CalculateUserLevel();
  // Also raised if the total is the same as before.
  OnCurrencyChanged(currency);
  UnlockCriteriaHelper::CheckUnlockCriteriaChanged(eUnlockCriteria::Currency);
}

// ---- local cache

void UserInventoryData::LoadLocalCache() {
  using Counts = engine::OrderedMap<std::string, int>;
  powerups = GetDict<Counts>("inv_powerups");
  carCards = GetDict<Counts>("inv_carCards");
}
void UserInventoryData::DeleteLocalCache() {
  // Cleared by hand, since LoadLocalCache only reads the other two maps. No OnCurrencyChanged is
  // raised for this.
  currencies.clear();
  DeleteDict("inv_powerups");
  DeleteDict("inv_carCards");
  LoadLocalCache();  // clears the maps
}

// ---- not called by the game yet

void UserInventoryData::AttemptToPurchase(eCurrencyType currency, int cost, const std::vector<Row<DRewardable>>& rewards,
    const std::vector<int>& amounts, const Callback& callback) {
  RewardData changes;
  // The price and the rewards go into one RewardData and so into one request. A cost of 500 is
  // added as -500.
  changes.AddRewards(DRewardable::GetRewardForCurrency(currency), -cost);
  changes.AddRewards(rewards, amounts.empty() ? std::vector<int>(rewards.size(), 1) : amounts);
  SendRewardsToServer(changes, callback);
}

std::vector<Row<DPowerup>> UserInventoryData::GetAllPowerups() const {
  std::vector<Row<DPowerup>> owned;
  // Skips ids that the Powerups sheet doesn't have, and used-up power-ups: ParseItem keeps an
  // entry when its total falls to 0.
  for (auto& [id, count] : powerups)
    if (const Row<DPowerup> powerup = Data_Upgrades::Powerups().Item(id); powerup && count > 0) owned.push_back(powerup);
  return owned;
}
