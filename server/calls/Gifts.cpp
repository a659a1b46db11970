#include "game/data/Enums.h"
#include "server/CallGroup.h"
#include "server/Tables.h"
#include "server/calls/Cases.h"
#include "server/calls/Wallet.h"

// Free gifts: sets of three, claimed one after the other with hours between them. A new set follows hours after the last gift.
namespace server {
namespace {

constexpr int giftsInSet = 3;
constexpr int64_t tolerance = 10;  // seconds by which the game's clock may be ahead

int64_t SecondsFromHours(std::string_view setting) { return int64_t(Table::Of("common/Settings").First().Number(setting)) * hour; }
int64_t TimeBetweenGifts() { return SecondsFromHours("freeGiftClaimTime"); }
int64_t TimeBetweenSets() { return SecondsFromHours("freeGiftResetTime"); }

// Returns the contents of the player's current set. After the last set, the first one follows again.
Table::Row CurrentSet(const Value& gifts) {
  const auto sets = Table::Of("common/FreeGiftsOrder").Rows();
  return sets[size_t(gifts["set"].AsLong()) % sets.size()];
}

// Returns whether all gifts of the set are claimed. "next" is the number of the next gift, from 1 on.
bool IsSetEmpty(const Value& gifts) { return gifts["next"].AsLong() > giftsInSet; }

void RespondWithGifts(Call& call) {
  const Value& gifts = call.account["gifts"];
  const int64_t nextGift = IsSetEmpty(gifts) ? 0 : gifts["next"].AsLong();  // 0: all are claimed
  call.response.Set("gifts",
      Value::Map{{"freeGiftSlot", nextGift}, {"giftSet", CurrentSet(gifts)["id"]},
          {"timers", Value::Map{{"refresh", gifts["refresh"]}, {"claim", gifts["claim"]}}}});
}

// Begins the next set of gifts if it is due.
void Refresh(Call& call) {
  Value& gifts = call.Section("gifts");
  call.LimitTimer(gifts, "claim", TimeBetweenGifts());
  call.LimitTimer(gifts, "refresh", TimeBetweenSets());
  if (IsSetEmpty(gifts) && call.now + tolerance >= gifts["refresh"].AsLong()) {
    gifts = Value::Map{{"set", gifts["set"].AsLong() + 1}, {"next", 1}, {"claim", call.now}, {"refresh", 0}};
  }
  RespondWithGifts(call);
}

int RarityRank(const std::string& rarity) { return int(engine::EnumNames<eRarity>::Find(rarity).value_or(eRarity::None)); }

// Returns true for cards of a car whose rarity is at most `maxRarity`: players who have no car of that rarity get cards of a more
// common one.
bool AreCardsOfRarity(const std::string& item, const std::string& maxRarity) {
  if (!item.starts_with("u_")) return false;
  const auto car = Table::Of("cars/car").Find(item.substr(2));
  return car && RarityRank(car["rarity"]) <= RarityRank(maxRarity);
}

// Returns whether the contents that the game reports are those of the gift: either a case, or an amount of a currency or of cards
// for one car. number: suffix of the gift's columns, such as "2" in "case2"
bool IsGift(const Table::Row& set, const std::string& number, const std::string& reportedCase, const Value& items) {
  const std::string& giftCase = set["case" + number];
  if (reportedCase != giftCase) return false;
  const size_t maxItems = giftCase.empty() ? 1 : 0;
  if (items.Count() > maxItems) return false;

  const std::string& currency = set["currency" + number];
  const std::string& rarity = set["upgradeCard" + number];
  const int64_t amount = int64_t(set.Number("amount" + number));
  return std::ranges::all_of(items.AsMap(), [&](auto& entry) {
    auto& [item, reportedAmount] = entry;
    const bool isRightItem = currency == "None" ? AreCardsOfRarity(item, rarity) : item == "c_" + currency;
    return isRightItem && reportedAmount.AsLong() <= amount;
  });
}

void Claim(Call& call) {
  Value& gifts = call.Section("gifts");
  const int64_t index = call.Number("giftIndex");
  if (index != gifts["next"].AsLong() || IsSetEmpty(gifts) || call.now + tolerance < gifts["claim"].AsLong()) {
    throw Refusal(ErrorCode::GIFTS_TIMER_NOT_READY, "gift " + std::to_string(index) + " can't be claimed now");
  }
  const std::string& giftCase = call.parameters["caseID"].AsText();
  const Value& items = call.parameters["items"];
  if (!IsGift(CurrentSet(gifts), std::to_string(index), giftCase, items))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "gift " + std::to_string(index) + " has other contents");
  GiveItems(call, items);
  if (!giftCase.empty())
    AddPendingCase(call, giftCase, Table::Of("common/InstantCases").Find(giftCase)["caseType"], call.Text("caseCategory"));
  gifts.Set("next", index + 1);
  gifts.Set("claim", call.now + TimeBetweenGifts());
  // "refresh" is set only after the last gift of a set: while it exists, the game shows a countdown instead of gifts.
  if (index == giftsInSet) gifts.Set("refresh", call.now + TimeBetweenSets());
  RespondWithCases(call);
  RespondWithGifts(call);
}

void InitAccount(Call& call) {
  call.Section("gifts") = Value::Map{{"set", 0},  // number of sets that the player has emptied
      {"next", 1},                                // number of the next gift within the set
      {"claim", call.now},                        // when it can be claimed
      {"refresh", 0}};                            // when the next set begins; 0 while there are gifts
}

const CallGroup gifts({.calls = {{"giftsGet", Refresh}, {"giftsClaim", Claim}},
    .initAccount = InitAccount,
    .addToProfile = Refresh});  // always sent, since the game doesn't store which gift is next

}  // namespace
}  // namespace server
