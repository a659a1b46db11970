// The looks that the player has saved for a car. In names, they are favourites, presets or body kits; CustomiseData is any look.
#include "core/QuonLog.h"
#include "engine/storage/Files.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/FavouritePreset.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"

using engine::Value;

static auto CarSettings() { return Data_Cars::Settings().Globals(); }

// ---- slots

int UserCarData::GetMaxFavouriteSlots() { return CarSettings()->freeBodykitSlots + CarSettings()->paidBodykitSlots; }

// The costs are indexed by the number of slots bought so far. With 2 free slots and 4 allowed
// ones, boughtSlots is 2, so the next slot costs costs[2], the third price. The clamp to 0 covers
// a count below the free slots, such as the initial 0, which would otherwise wrap to a huge
// size_t.
int UserCarData::GetNextFavouriteSlotCost() const {
  const std::vector<int>& costs = CarSettings()->paidBodykitCosts;
  const auto boughtSlots = size_t(std::max(allowedFavouriteSlots - CarSettings()->freeBodykitSlots, 0));
  const bool areAllBought = boughtSlots >= costs.size();  // no slot is left to buy, so callers ignore the cost
  return areAllBought ? costs.back() : costs[boughtSlots];
}

void UserCarData::PurchaseNewFavouriteSlot(const Callback& callback) {
  // The negative amount is what the player pays. The number of slots isn't raised here but when
  // ParseFavourites reads it from the response, so a failed purchase leaves it unchanged.
  const Value price = RewardData::CompileItemsForServer(Data_Common::CurrencyRewards().Gold(), -GetNextFavouriteSlotCost());
  Call(Data_Common::ServerCalls().carBodykitSlots(), {guid, price}, callback, &UserCarData::OnFavouritesChanged);
}

// ---- lookups

engine::Shared<FavouritePreset> UserCarData::GetFavourite(int index) const {
  // The limit is the number of allowed slots, not of favourites. With 3 slots and 1 favourite,
  // index 0 returns it, 1 and 2 return null silently, and 3 logs an error.
  if (index < 0 || index >= allowedFavouriteSlots) {
    QuonLog::LogError(
        "Only " + std::to_string(allowedFavouriteSlots) + " favourite slots available. " + std::to_string(index) + " is invalid");
    return nullptr;
  }
  return index < GetFavouriteCount() ? favourites[size_t(index)] : nullptr;
}

// Returns the first match by LooksLike, which is looser than the exact comparison in TakeOrCreate.
int UserCarData::GetFavouriteIndexFromCustomiseData(const Descriptor& customiseData) const {
  const auto found =
      std::ranges::find_if(favourites, [&](auto& favourite) { return favourite->CustomiseData().LooksLike(customiseData); });
  return found == favourites.end() ? -1 : int(found - favourites.begin());
}

// Compares only with the look at initialPreset, not with the model's other looks. For an unknown
// model, the result is false.
bool UserCarData::IsFavouriteOneOfDefaults(const Descriptor& customiseData) const {
  const Row<::DCar> car = DCar();
  return car && customiseData.LooksLike(Descriptor(car->GetPresetSerializedDescriptor(initialPreset)));
}

bool UserCarData::IsCurrentCustomiseDataInFavourites() const {
  // This is the edited look while there is one, so the answer can change with each edit.
  const Descriptor& look = CarCustomiseData();
  return DoesFavouriteExist(look) || IsFavouriteOneOfDefaults(look);
}

// ---- changes. The server's response has the new list of favourites.

void UserCarData::AddFavourite(const Descriptor& customiseData, engine::Ref<engine::Texture> thumb, const Callback& callback) {
  if (DoesFavouriteExist(customiseData)) return callback(nullptr, ErrorCode::SUCCESS);
  // Stored under the look itself, before the request, because the favourite is created later from
  // the look in the response and has no access to this texture.
  FavouritePreset::SaveThumbnail(customiseData, thumb);
  const Row<DServerCall> call = Data_Common::ServerCalls().carStoreBodykit();
  Call(call, {guid, customiseData.Serialize()}, callback, &UserCarData::OnFavouritesChanged);
}

void UserCarData::RemoveFavorite(int index, const Callback& callback) {
  // An empty or invalid slot counts as removed already: the callback gets SUCCESS and a null call.
  if (!GetFavourite(index)) return callback(nullptr, ErrorCode::SUCCESS);
  const int slotNumber = index + 1;  // the server counts from 1
  Call(Data_Common::ServerCalls().carRemoveBodykit(), {guid, slotNumber}, callback, &UserCarData::OnFavouritesChanged);
}

void UserCarData::OnFavouritesChanged(Row<DServerCall> item, int error, const Callback& callback) {
  // Does nothing after an error, so the old list stays and the caller only learns of the error.
  ParseDetails(item, error);
  callback(item, error);
}

// ---- server responses

// Removes and returns the favourite with this look, or creates one. Unlike LooksLike, this compares exactly, since each detail
// changes the name of the thumbnail's file.
static engine::Shared<FavouritePreset> TakeOrCreate(
    std::vector<engine::Shared<FavouritePreset>>& favourites, const UserCarData::Descriptor& look) {
  // Takes the favourite out of the list, so that the caller finds there only those that no slot
  // has claimed.
  const auto found = std::ranges::find_if(favourites, [&](auto& favourite) { return favourite->CustomiseData() == look; });
  if (found == favourites.end()) return engine::MakeShared<FavouritePreset>(look);
  const engine::Shared<FavouritePreset> taken = *found;
  favourites.erase(found);
  return taken;
}

void UserCarData::ParseFavourites(const Value& carData) {
  if (carData["preset"].IsNumber()) initialPreset = std::max(carData["preset"].AsInt() - 1, 0);  // the server counts from 1
  if (carData["slots"].IsNumber()) allowedFavouriteSlots = carData["slots"].AsInt();
  // Without this key, the favourites stay as they are; an empty map removes them all.
  if (carData.Has("bodykitSlots")) {
    // If the list was A, B and the response has A, C, then A is taken over, C is created, and B is
    // left in previousFavourites, whose thumbnails are deleted below.
    auto previousFavourites = std::exchange(favourites, {});  // favourites that still exist keep their loaded thumbnails
    for (auto& [slot, look] : carData["bodykitSlots"].AsMap())
      favourites.push_back(TakeOrCreate(previousFavourites, Descriptor(look.AsText())));
    for (auto& removed : previousFavourites) removed->DeleteThumbnail();
  }
  // Runs for each response, even if it has none of these keys, and then stores the values that
  // were kept.
  CacheFavourites();
}

// ---- local cache

void UserCarData::CacheFavourites() const {
  Storage::Set(Key("favPreset"), initialPreset);
  Storage::Set(Key("favSlots"), allowedFavouriteSlots);
  std::vector<std::string> looks;
  // Keeps the order of the list, since LoadFavourites rebuilds it in this order and callers
  // address favourites by index.
  for (auto& favourite : favourites) looks.push_back(favourite->CustomiseData().Serialize());
  Storage::SetArray(Key("favs"), looks);
}

void UserCarData::LoadFavourites() {
  // Until a response has been cached, the player has just the free slots.
  allowedFavouriteSlots = Storage::Get(Key("favSlots"), int(CarSettings()->freeBodykitSlots));
  initialPreset = Storage::Get(Key("favPreset"), 0);
  favourites.clear();
  for (auto& look : Storage::GetArray<std::string>(Key("favs")))
    if (!look.empty()) favourites.push_back(engine::MakeShared<FavouritePreset>(Descriptor(look)));
}

void UserCarData::DeleteFavourites() {
  for (const char* key : {"favPreset", "favSlots"}) Storage::Delete(Key(key));
  Storage::DeleteArray(Key("favs"));
  // The thumbnails are reached through the favourites, so they have to go before the list is
  // cleared.
  for (auto& favourite : favourites) favourite->DeleteThumbnail();
  favourites.clear();
}

void UserCarData::UnloadFavouriteThumbnails() const {
  for (auto& favourite : favourites) favourite->UnloadThumbnail();
}

void UserCarData::DeleteAllFavourites() { engine::Files::Delete(FavouritePreset::CachedFavouritesThumbsPath()); }

// ---- not called by the game yet

engine::Ref<engine::Texture> UserCarData::GetFavouriteThumbnail(int index) const {
  // GetFavourite checks the index, so an invalid one is logged and gives null, like an empty slot.
  const auto favourite = GetFavourite(index);
  return favourite ? favourite->GetThumbnail() : nullptr;
}
