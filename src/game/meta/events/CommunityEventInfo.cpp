#include "game/meta/events/CommunityEventInfo.h"
#include "core/extensions/DateTimeHelpers.h"
#include "toolkit/widgets/CountryFlag.h"

using engine::Value;

std::string CommunityContributor::CountryFlag() const { return ::CountryFlag(Country); }

// Returns the date in ticks; 0 if it is missing or invalid.
static int64_t ParseDate(const Value& data, const char* key) {
  const int64_t timeStamp = data[key].AsLong();
  if (timeStamp == 0) return 0;
  if (timeStamp < 0 || timeStamp >= DateTimeHelpers::EndOfCalendar) {
    engine::LogError("CommunityEventInfo: " + std::string(key) + " isn't a valid date: " + std::to_string(timeStamp));
    return 0;
  }
  return DateTimeHelpers::UnixTimeToTicks(timeStamp);
}

// The keys differ from those of other events, so the base class can't parse the data.
void CommunityEventInfo::ParseServerData(const Value& communityData) {
  // Without a start, the event is still shown.
  if (!communityData.Has("startDate")) engine::LogError("CommunityEventInfo::ParseServerData:: startDate not defined");
  SetStartEndTimes(ParseDate(communityData, "startDate"), ParseDate(communityData, "endDate"));
  ReadIfPresent(communityData, "stringID", stringID);
  ReadIfPresent(communityData, "seriesStringId", seriesStringID);
  ReadIfPresent(communityData, "communityInstanceID", communityInstanceID);
  ReadIfPresent(communityData, "startTotal", startTotal);
  ReadIfPresent(communityData, "currentTotal", currentTotal);
  ReadIfPresent(communityData, "target", target);
  images.ParseAndRetrieve(communityData);
  if (communityData["results"].IsList()) ParseContributors(communityData["results"].AsList());
}

void CommunityEventInfo::ParseContributors(const Value::List& entries) {
  contributors.clear();
  for (const Value& entry : entries) {
    if (entry.Has("communityContribution")) break;  // from here on, the entries are totals of all players
    contributors.push_back({
        .UserDisplayName = entry["userDisplayName"].AsText(),
        .Country = entry["country"].AsText(),
        .CommunityContribution = float(entry["contribution"].AsInt()),
        .ContributorTime = entry["time"].AsInt(),
    });
  }
}
