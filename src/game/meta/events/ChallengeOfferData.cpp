#include "game/meta/events/ChallengeOfferData.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/Storage.h"

using engine::Value;

// Fills the player's rank into a text that the server has chosen. If the text has other placeholders, returns "": the popup then
// leaves it out.
static std::string Format(Row<DCopy> copy, int position) {
  try {
    return copy ? copy->Vars(position) : "";
  } catch (const std::invalid_argument& e) {
    engine::LogError("The challenge offer's text " + copy->id + " can't be formatted: " + e.what());
    return "";
  }
}

void ChallengeOfferData::Parse(const Value& data) {
  const auto toInteger = [](const Value& number) { return number.GetKind() == Value::Kind::Long ? number.AsLong() : 0; };
  name = data["offerName"].AsText();
  cost = int(toInteger(data["gold"]));
  const Value& details = data["details"];
  position = int(toInteger(details["positionRequired"]));
  const auto text = [&](const char* key) { return Format(Data_UI::Copy().Item(details[key].AsText()).Get(), position); };
  title = text("copy");
  description = text("description");
  additional = text("additional");
  car = Data_Cars::car().Item(data["carDetails"]["carType"].AsText()).Get();
  character = Data_UI::Character().Item(data["offerCharacter"].AsText()).Get();
  rewards = data["rewards"].IsMap() ? RewardsData(data["rewards"]) : RewardsData();
  if (const int64_t start = toInteger(data["offerStart"])) startTime = DateTimeHelpers::UnixTimeToTicks(start);
  if (const int64_t end = toInteger(data["offerEnd"])) endTime = DateTimeHelpers::UnixTimeToTicks(end);
}

// The server refuses purchases once the round has ended, so an offer that would last longer ends five minutes earlier.
int64_t ChallengeOfferData::SafeEndTime() const {
  constexpr int64_t fiveMinutes = 5 * 60 * engine::Clock::TicksPerSecond;
  return endTime > challenge.TimeExpires() ? challenge.TimeExpires() - fiveMinutes : endTime;
}
bool ChallengeOfferData::IsExpired() const { return UnbiasedTime::Now() >= SafeEndTime(); }

// The key under which Storage keeps the title of the last offer that the player has seen. Existing players have it, so it must stay
// as it is.
std::string ChallengeOfferData::AcknowledgementKey() const { return challenge.ID() + std::to_string(challenge.RoundNumber()); }
bool ChallengeOfferData::IsOfferPopupAknowledged() const {
  const std::string acknowledgedTitle = Storage::Get(AcknowledgementKey(), "");
  if (acknowledgedTitle.empty()) return false;
  if (acknowledgedTitle == title) return true;
  Storage::Delete(AcknowledgementKey());  // a new offer has replaced the one that the player has seen
  return false;
}
void ChallengeOfferData::AcknowledgeOfferPopup() const { Storage::Set(AcknowledgementKey(), title); }

void ChallengeOfferData::Claim(const delegateLoaded& claimed) const {
  Data_Common::ServerCalls().profileClaimSpecialOffer()->Call(Value::Map{{"offerName", name}}, claimed);
}
