#include "game/data/Enums.h"
#include "server/Tables.h"
#include "server/calls/Cases.h"
#include "server/calls/Wallet.h"

// Free gifts: sets of three, claimed one after the other with hours between them. A new set follows hours after the last gift.
namespace server {
namespace {

constexpr int giftsInSet = 3;
constexpr int64_t tolerance = 10;  // seconds
int64_t Hours(std::string_view setting) { return int64_t(Table::Of("common/Settings").First().Number(setting)) * hour; }
int64_t BetweenGifts() { return Hours("freeGiftClaimTime"); }
int64_t BetweenSets() { return Hours("freeGiftResetTime"); }

const Table& Sets() { return Table::Of("common/FreeGiftsOrder"); }

void RespondWithGifts(Call& call) {
  const Value& gifts = call.account["gifts"];
  const int64_t nextGift = gifts["next"].AsLong();
  call.response.Set("gifts",
      Value::Map{{"freeGiftSlot", nextGift <= giftsInSet ? nextGift : 0},
          {"giftSet", Sets().Rows()[size_t(gifts["set"].AsLong()) % Sets().Rows().size()]["id"]},
          {"timers", Value::Map{{"refresh", gifts["refresh"]}, {"claim", gifts["claim"]}}}});
}

void Get(Call& call) {
  Value& gifts = call.Section("gifts");
  call.LimitTimer(gifts, "claim", BetweenGifts());
  call.LimitTimer(gifts, "refresh", BetweenSets());
  if (gifts["next"].AsLong() > giftsInSet && call.now + tolerance >= gifts["refresh"].AsLong()) {
    gifts = Value::Map{{"set", gifts["set"].AsLong() + 1}, {"next", 1}, {"claim", call.now}, {"refresh", 0}};
  }
  RespondWithGifts(call);
}

int RarityRank(const std::string& rarity) { return int(engine::EnumNames<eRarity>::Find(rarity).value_or(eRarity::None)); }

// The game reports what it takes: an amount of a currency, cards of one of the player's cars, or a case. A player without a car of
// the required rarity takes cards of a more common one.
void CheckGift(const Call& call, const Table::Row& set, const std::string& number) {
  const int64_t amount = int64_t(set.Number("amount" + number));
  const std::string &wantedCase = set["case" + number], &currency = set["currency" + number], &rarity = set["upgradeCard" + number];
  const Value& items = call.parameters["items"];
  bool isValid = items.Count() <= (wantedCase.empty() ? 1 : 0) && call.parameters["caseID"].AsText() == wantedCase;
  for (auto& [item, claimed] : items.AsMap()) {
    const auto car = Table::Of("cars/car").Find(item.starts_with("u_") ? item.substr(2) : "");
    isValid = isValid && claimed.AsLong() <= amount &&
        (currency == "None" ? car && RarityRank(car["rarity"]) <= RarityRank(rarity) : item == "c_" + currency);
  }
  if (!isValid) throw Refusal(ErrorCode::UNKNOWN_ERROR, "gift " + number + " of " + set["id"] + " has other contents");
}

void Claim(Call& call) {
  Value& gifts = call.Section("gifts");
  const int64_t index = call.Number("giftIndex");
  if (index != gifts["next"].AsLong() || index > giftsInSet || call.now + tolerance < gifts["claim"].AsLong()) {
    throw Refusal(ErrorCode::GIFTS_TIMER_NOT_READY, "gift " + std::to_string(index) + " can't be claimed now");
  }
  const auto set = Sets().Rows()[size_t(gifts["set"].AsLong()) % Sets().Rows().size()];
  CheckGift(call, set, std::to_string(index));
  GiveItems(call, call.parameters["items"]);
  if (const std::string& id = call.parameters["caseID"].AsText(); !id.empty()) {
    AddPendingCase(call, id, Table::Of("common/InstantCases").Find(id)["caseType"], call.Text("caseCategory"));
  }
  gifts.Set("next", index + 1);
  gifts.Set("claim", call.now + BetweenGifts());
  // "refresh" is set only after the last gift of a set: while it exists, the game shows a countdown instead of gifts.
  if (index == giftsInSet) gifts.Set("refresh", call.now + BetweenSets());
  RespondWithCases(call);
  RespondWithGifts(call);
}

void InitAccount(Call& call) { call.Section("gifts") = Value::Map{{"set", 0}, {"next", 1}, {"claim", call.now}, {"refresh", 0}}; }

// Sent even if the game has the rest of the profile, since it doesn't store which gift is next.
const CallGroup gifts({.calls = {{"giftsGet", Get}, {"giftsClaim", Claim}}, .initAccount = InitAccount, .addToProfile = Get});

}  // namespace
}  // namespace server
