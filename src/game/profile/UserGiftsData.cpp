/*
 * Keeps the free gifts as the server reports them and sends the player's claims. Responses to a
 * refresh and to a claim both reach ParseGiftsData, which replaces the slot, the set and the two
 * times, and stores all but the slot for the next session. A claim goes from ClaimFreeGift to
 * OnClaimed, where the inventory and the cases take their share of the response before the gifts
 * move on. The clock here only tells what to show or when to ask: whether a gift can be claimed is
 * decided by the server.
 */
#include "game/profile/UserGiftsData.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/FreeGiftsOrder.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"

using engine::Clock, engine::Value;

bool UserGiftsData::IsNextGiftClaimable() const {
  return nextGiftSlot < GiftsPerSet && UnbiasedTime::Now() >= timeNextGiftClaimable;
}

void UserGiftsData::ParseGiftsData(Row<DServerCall> item, int error) {
  if (!item || error != ErrorCode::SUCCESS) return;
  const Value& gifts = item->GetData()["gifts"];
  // A response without gifts ends here and leaves the earlier state untouched, so responses to
  // other calls can be passed in as well.
  if (!gifts["freeGiftSlot"].IsNumber()) return;
  const int slotNumber = gifts["freeGiftSlot"].AsInt();  // from 1; 0: all gifts of the set are claimed
  // The server's slots 1 to 3 become 0 to 2. Its 0 becomes 99, which fails the comparison with
  // GiftsPerSet in IsNextGiftClaimable.
  nextGiftSlot = slotNumber > 0 ? slotNumber - 1 : NoGiftLeft;
  currentGifts = Data_Common::FreeGiftsOrder().Item(gifts["giftSet"].AsText());
  const Value& timers = gifts["timers"];
  // A time that is missing from the response keeps its old value, which is then stored again
  // below.
  if (timers["refresh"].IsNumber()) timeGiftsReset = DateTimeHelpers::UnixTimeToTicks(timers["refresh"].AsLong());
  if (timers["claim"].IsNumber()) timeNextGiftClaimable = DateTimeHelpers::UnixTimeToTicks(timers["claim"].AsLong());
  Set("gifts_id", currentGifts ? currentGifts->id : std::string());
  Set("gifts_reset", timeGiftsReset);
  Set("gifts_claimable", timeNextGiftClaimable);
}

// ---- requests

void UserGiftsData::RefreshFreeGiftsIfRequired(const Callback& callback) {
  if (IsResetCountingDown() && UnbiasedTime::Now() >= timeGiftsReset) RefreshFreeGiftsForce(callback);
  else callback(nullptr, ErrorCode::SUCCESS);
}
void UserGiftsData::RefreshFreeGiftsForce(const Callback& callback) {
  constexpr double minInterval = 3;                                                 // s
  if (Clock::realTime < nextRequest) return callback(nullptr, ErrorCode::SUCCESS);  // the last response is recent enough
  // Counted from sending, not from the response, so a second request is held back while the first
  // is still under way. After a request at 10 s, the next can go out at 13 s.
  nextRequest = Clock::realTime + minInterval;
  Data_Common::ServerCalls().giftsGet()->Call(Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    ParseGiftsData(item, error);
    callback(item, error);
  }));
}

// ---- claiming

// Returns a currency, or draws the car for which the upgrade cards are.
static Row<DRewardable> ChooseReward(Row<DFreeGift> gifts, int slot) {
  if (gifts->IsCurrencyGift(slot)) return gifts->GetCurrencyGift(slot);
  // The draw has to come first: GetGeneratedCardReward takes no slot, and so relies on the one
  // drawn from here.
  gifts->GenerateCardReward(slot);
  return gifts->GetGeneratedCardReward();
}

void UserGiftsData::ClaimFreeGift(int slot, const Callback& callback) {
  const bool isSlotValid = slot >= 0 && slot < GiftsPerSet;
  // The same error as the server's for a gift that can't be claimed yet.
  if (!currentGifts || !isSlotValid) return callback(nullptr, ErrorCode::GIFTS_TIMER_NOT_READY);

  // The reverse of the conversion in ParseGiftsData: slot 0 is sent as gift 1.
  Value::Map values{{"giftIndex", slot + 1}};
  if (const Row<DCase> gift = currentGifts->GetCaseGift(slot)) {
    values["caseID"] = gift->id;
    values["caseCategory"] = UserCaseData::GetCaseCategory(gift->caseType);
  } else {
    values["items"] = RewardData::CompileItemsForServer(ChooseReward(currentGifts, slot), currentGifts->GetGiftAmount(slot));
  }
  Data_Common::ServerCalls().giftsClaim()->Call(std::move(values),
      engine::To(this, [this, slot, callback](Row<DServerCall> item, int error) { OnClaimed(item, error, slot, callback); }));
}

void UserGiftsData::OnClaimed(Row<DServerCall> item, int error, int slot, const Callback& callback) {
  const bool isRepeated = !Storage::User().InventoryData().ParseInventoryItemsChanged(item, error);
  if (isRepeated) return;  // a popup offers the missing currency, and repeats the call
  Storage::User().CaseData().ParseCasesData(item, error);
  if (error == ErrorCode::GIFTS_TIMER_NOT_READY) {  // too early by the server's clock
    ShowUnhandledError("Gifts out of sync. Will be resynced", error, {.altMessage = Data_UI::MessagePopup().Error_Sync_Dev()});
    nextRequest = 0;  // allows RefreshFreeGiftsForce to ask the server at once
    // The callback gets the refreshed gifts but the error of the claim. Otherwise a successful
    // refresh would look like a successful claim.
    return RefreshFreeGiftsForce(
        engine::To(this, [callback, error](Row<DServerCall> refreshed, int) { callback(refreshed, error); }));
  }
  if (error == ErrorCode::SUCCESS) {
    // Has to precede ParseGiftsData, which can replace currentGifts with the next set: the slot
    // would then be looked up in the wrong set.
    TrackClaim(slot);
    ParseGiftsData(item, error);
  }
  callback(item, error);
}

void UserGiftsData::TrackClaim(int slot) const {
  using Analytics::Utilities;
  // The type and the amounts are passed through static fields, so those of an earlier transaction
  // have to be cleared before new ones are set.
  Utilities::ClearTransactionCounts();
  Utilities::TYPE = "Free Gift";
  Utilities::DAILY_GIFT_CLAIM_COUNT.Add(1);
  std::string label = currentGifts->IsCaseGift(slot) ? "Case" : "Card";
  if (currentGifts->IsCurrencyGift(slot)) {
    const eCurrencyType currency = currentGifts->GetCurrencyType(slot);
    const int amount = currentGifts->GetGiftAmount(slot);
    // A currency other than gold is counted as cash, but the label still names the actual
    // currency.
    if (currency == eCurrencyType::Gold) Utilities::TRANSACTION_GOLD = amount;
    else Utilities::TRANSACTION_CASH = amount;
    label = engine::EnumNames<eCurrencyType>::Of(currency);
  }
  Data_Common::Tracking().Event_Metric_Gift_Reward()->LogEvent({.label = {label}});
}

// ---- local cache

void UserGiftsData::LoadLocalCache() {
  currentGifts = Data_Common::FreeGiftsOrder().Item(Get("gifts_id", ""));
  timeGiftsReset = Get("gifts_reset", int64_t(0));
  timeNextGiftClaimable = Get("gifts_claimable", int64_t(0));
}
void UserGiftsData::DeleteLocalCache() {
  for (const char* key : {"gifts_id", "gifts_reset", "gifts_claimable"}) Delete(key);
  // Reset by hand, because the slot isn't stored and LoadLocalCache doesn't touch it. The other
  // three fields are reset by loading the deleted keys.
  nextGiftSlot = 0;
  LoadLocalCache();
}
