#include "game/meta/events/CommunityEventInfo.h"
#include "core/extensions/DateTimeHelpers.h"
#include "toolkit/widgets/CountryFlag.h"

using engine::Value;

std::string CommunityContributor::CountryFlag() const { return ::CountryFlag(Country); }

// Returns the date in ticks; 0 if it is missing or invalid. The server sends seconds or ticks.
static int64_t TicksAt(const Value& data, const char* key) {
  constexpr int64_t maxDate = 3'155'378'975'999'999'999;  // the end of the year 9999, in ticks
  const int64_t timeStamp = data[key].AsLong();
  if (timeStamp < 0 || timeStamp >= maxDate) {
    engine::LogError("CommunityEventInfo: " + std::string(key) + " isn't a valid date: " + std::to_string(timeStamp));
    return 0;
  }
  return timeStamp ? DateTimeHelpers::UnixTimeToTicks(timeStamp) : 0;
}

// The keys differ from those of other events, so the base class can't parse the data.
void CommunityEventInfo::ParseServerData(const Value& communityData) {
  // Without a start, the event is still shown.
  if (!communityData.Has("startDate")) engine::LogError("CommunityEventInfo::ParseServerData:: startDate not defined");
  SetStartEndTimes(TicksAt(communityData, "startDate"), TicksAt(communityData, "endDate"));
  ReadIfPresent(communityData, "stringID", stringID);
  ReadIfPresent(communityData, "seriesStringId", seriesStringID);
  ReadIfPresent(communityData, "communityInstanceID", communityInstanceID);
  ReadIfPresent(communityData, "startTotal", startTotal);
  ReadIfPresent(communityData, "currentTotal", currentTotal);
  ReadIfPresent(communityData, "target", target);
  images.ParseAndRetrieve(communityData);
  if (!communityData["results"].IsList()) return;
  contributors.clear();
  for (const Value& entry : communityData["results"].AsList()) {
    if (entry.Has("communityContribution")) break;  // from here on, the entries are totals of all players
    const std::string name = entry["userDisplayName"].AsText(), country = entry["country"].AsText();
    const int contribution = entry["contribution"].AsInt(), time = entry["time"].AsInt();
    contributors.push_back({name, country, float(contribution), time});
  }
}
