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

// Returns 0 for anything but an integer.
static int64_t IntegerOf(const Value& number) { return number.GetKind() == Value::Kind::Long ? number.AsLong() : 0; }

// Converts a date of the server; 0 if it is missing.
static int64_t DateInTicks(const Value& date) {
  const int64_t seconds = IntegerOf(date);
  return seconds ? DateTimeHelpers::UnixTimeToTicks(seconds) : 0;
}

// Returns the text with this id, into which it inserts the required rank. If the text has other placeholders, returns "": the popup
// then leaves it out.
static std::string TextFor(const std::string& id, int requiredRank) {
  const auto copy = Data_UI::Copy().Item(id);
  try {
    return copy ? copy->Vars(requiredRank) : "";
  } catch (const std::invalid_argument& e) {
    engine::LogError("The challenge offer's text " + id + " can't be formatted: " + e.what());
    return "";
  }
}

void ChallengeOfferData::Parse(const Value& data) {
  name = data["offerName"].AsText();
  cost = int(IntegerOf(data["gold"]));
  startTime = DateInTicks(data["offerStart"]);
  endTime = DateInTicks(data["offerEnd"]);
  car = Data_Cars::car().Item(data["carDetails"]["carType"].AsText()).Get();
  character = Data_UI::Character().Item(data["offerCharacter"].AsText()).Get();
  if (data["rewards"].IsMap()) rewards = RewardsData(data["rewards"]);

  const Value& details = data["details"];
  const int requiredRank = int(IntegerOf(details["positionRequired"]));
  title = TextFor(details["copy"].AsText(), requiredRank);
  description = TextFor(details["description"].AsText(), requiredRank);
  additional = TextFor(details["additional"].AsText(), requiredRank);
}

// The server refuses purchases once the round has ended. So an offer that would last longer ends five minutes before the round.
int64_t ChallengeOfferData::SafeEndTime() const {
  constexpr int64_t fiveMinutes = 5 * 60 * engine::Clock::TicksPerSecond;
  const int64_t roundEnd = challenge.TimeExpires();
  return endTime > roundEnd ? roundEnd - fiveMinutes : endTime;
}

bool ChallengeOfferData::IsExpired() const { return UnbiasedTime::Now() >= SafeEndTime(); }

// Under this key, the device stores the title of the last offer that the player has seen. The key must stay as it is, since the
// devices of existing players have it.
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
