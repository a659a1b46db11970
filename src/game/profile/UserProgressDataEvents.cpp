#include "core/QuonLog.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/EventInfos.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"

using engine::Shared, engine::Value;
using UI::Spinner;
using Mode = Row<DGameMode>;

// Returns the entries that have an event id.
static std::vector<Value> EntriesOf(const Value& table) {
  std::vector<Value> entries;
  for (auto& [key, data] : table.AsMap())
    if (data.Has("stringID")) entries.push_back(data);
  return entries;
}

// ---- events table

void UserProgressData::AddEventInfo(Shared<EventInfo> eventInfo) {
  if (!eventInfo || !eventInfo->GameMode()) return;
  Shared<EventInfo>& entry = events[eventInfo->GameMode()->GameMode()][eventInfo->GameMode()->id];
  if (!entry) entry = eventInfo;
}
void UserProgressData::RemoveEventInfo(Shared<EventInfo> eventInfo) {
  if (eventInfo && eventInfo->GameMode()) events[eventInfo->GameMode()->GameMode()].erase(eventInfo->GameMode()->id);
}
void UserProgressData::ClearCachedChallenges() { events[::eGameMode::Challenge].clear(); }
void UserProgressData::ClearCachedChainEvents() { events[::eGameMode::ChainEvent].clear(); }
const UserProgressData::Events& UserProgressData::GetEventsOfType(::eGameMode gameMode) const {
  static const Events empty;
  const auto found = events.find(gameMode);
  return found == events.end() ? empty : found->second;
}
Shared<EventInfo> UserProgressData::GetEventInfo(::eGameMode mode, const std::string& ID) const {
  const Events& modeEvents = GetEventsOfType(mode);
  const auto found = modeEvents.find(ID);
  return found == modeEvents.end() ? nullptr : found->second;
}
Shared<EventInfo> UserProgressData::GetEventInfo(Mode gameMode) const {
  return gameMode ? GetEventInfo(gameMode->GameMode(), gameMode->id) : nullptr;
}
Shared<ChallengeInfo> UserProgressData::GetChallengeInfo(Mode gameMode) const { return GetEventInfo<ChallengeInfo>(gameMode); }
Shared<VersusInfo> UserProgressData::GetVersusInfo(Mode gameMode) const { return GetEventInfo<VersusInfo>(gameMode); }
Shared<VersusInfo> UserProgressData::GetLeagueStanding() const {
  const auto duels = GetVersusInfo(Data_Gameplay::Versus().Versus_1v1());
  return duels ? duels : GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
}
Shared<SpecialEventInfo> UserProgressData::GetSpecialEventInfo(Mode gameMode) const {
  return GetEventInfo<SpecialEventInfo>(gameMode);
}
Shared<ChainEventInfo> UserProgressData::GetChainEventInfo(Mode gameMode) const { return GetEventInfo<ChainEventInfo>(gameMode); }
Shared<ChainEventInfo> UserProgressData::GetChainEventInfo(const std::string& id) const {
  return GetChainEventInfo(Mode(Data_Events::ChainEvents().Item(id)));
}
Shared<CommunityEventInfo> UserProgressData::GetCommunityEventInfo(Mode gameMode) const {
  return GetEventInfo<CommunityEventInfo>(gameMode);
}
Shared<LeaderboardEventInfo> UserProgressData::GetLeaderboardEventInfo(Mode gameMode) const {
  return GetEventInfo<LeaderboardEventInfo>(gameMode);
}

Shared<SpecialEventInfo> UserProgressData::GetSpecialEventInfoForCar(Row<DCar> carData) const {
  if (!carData) throw std::invalid_argument("no car given");
  for (Row<DSpecialEvent> series : Data_Series::Series())
    if (series->eventCar == carData->id) return GetSpecialEventInfo(series);
  return nullptr;
}
bool UserProgressData::HasNewEvent() const {
  for (const ::eGameMode mode : {::eGameMode::ChainEvent, ::eGameMode::SpecialEvent})
    for (auto& [id, info] : GetEventsOfType(mode))
      if (const auto live = std::dynamic_pointer_cast<LiveEventInfo>(info); live && !live->HasSeen()) return true;
  return false;
}
bool UserProgressData::HasClaimableChallenge() const {
  for (Row<DChallenge> challenge : Data_Gameplay::Challenges())
    if (const auto info = GetChallengeInfo(challenge); info && info->HasPrize()) return true;
  return false;
}
void UserProgressData::CheckSpecialEventsCompletion() {
  // a copy, since events that end are removed from the table
  const Events specialEvents = GetEventsOfType(::eGameMode::SpecialEvent);
  for (auto& [id, info] : specialEvents)
    if (const auto special = std::dynamic_pointer_cast<SpecialEventInfo>(info)) special->CheckEndEventConditions();
}
Shared<SpecialEventInfo> UserProgressData::GetSpecialEventClaimedCase() const {
  for (auto& [id, info] : GetEventsOfType(::eGameMode::SpecialEvent))
    if (const auto special = std::dynamic_pointer_cast<SpecialEventInfo>(info); special && special->ClaimedCase()) return special;
  return nullptr;
}

// ---- requests

Row<DServerCall> UserProgressData::RefreshLiveEvents(const Callback& callback) {
  const Row<DServerCall> call = Data_Common::ServerCalls().eventGetAllData();
  Spinner::Show();
  call->Call(Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    Spinner::Hide();
    if (ReportIfFailed(item, error)) return callback(item, error);
    ParseServerChallengeData(item, error);
    ParseServerSpecialEventData(item, error);
    ParseServerChainEventData(item, error);
    ParseCommunityEventData(item, error);
    callback(item, error);
  }));
  return call;
}
Row<DServerCall> UserProgressData::RefreshCommunityEvents(const Callback& callback) {
  const Row<DServerCall> call = Data_Common::ServerCalls().eventGetCommunity();
  call->Call(Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    ParseCommunityEventData(item, error);
    callback(item, error);
  }));
  return call;
}
void UserProgressData::RefreshChallenges(const Callback& callback) {
  constexpr double minRefreshInterval = 3;  // s
  const double now = engine::Clock::time;
  if (now <= nextChallengeRefresh) return callback(nullptr, ErrorCode::SUCCESS);
  nextChallengeRefresh = now + minRefreshInterval;
  Data_Common::ServerCalls().challengeGetAllData()->Call(
      Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        ParseServerChallengeData(item, error);
        callback(item, error);
      }));
}

// ---- responses

bool UserProgressData::ReportIfFailed(Row<DServerCall> item, int error) {
  if (item && error == ErrorCode::SUCCESS) return false;
  ShowUnhandledError(item, error);
  return true;
}

// Passes the data to its event's state, creating the state if necessary. Logs errors, so that the other entries are still parsed.
template <class Info, class Sheet>
void UserProgressData::ParseEvents(Sheet& sheet, const std::string& id, const Value& data, const char* eventType) {
  const auto row = sheet.Item(id);
  if (!row) return QuonLog::LogError(std::string(eventType) + " of ID " + id + " does not exist");
  try {
    if (!DoesEventDataExist(row)) AddEventInfo(engine::MakeShared<Info>(row));
    GetEventInfo(row)->ParseServerData(data);
  } catch (const std::exception& e) {
    QuonLog::LogError(std::string(eventType) + " " + id + " can't be read: " + e.what());
  }
}

// Responses replace the events' states, possibly during a race after a reconnection. The new states take over what only the game
// knows, such as the cash earned in the race.
void UserProgressData::CopyLocalState(const Events& previousEvents) const {
  for (auto& [id, previous] : previousEvents)
    if (const auto info = GetEventInfo(previous->GameMode())) info->CopyLocalState(*previous);
}

// Some responses consist of challenges, others contain them, on their own or among all events.
static const Value& ChallengesIn(const Value& data) {
  if (data.Has("challenges")) return data["challenges"];
  const Value& events = data["events"];
  return events.Has("challenges") ? events["challenges"] : data;
}

void UserProgressData::ParseServerChallengeData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  const Events previousEvents = std::exchange(events[::eGameMode::Challenge], {});
  const Value& data = item->GetData();
  const Value& challenges = ChallengesIn(data);
  if (!challenges.IsMap()) return QuonLog::LogError("The server's response has no challenges");
  const bool hasOtherEntries = &challenges == &data;  // the map then also contains other entries
  for (auto& [id, challenge] : challenges.AsMap())
    if (!hasOtherEntries || challenge.IsMap()) ParseEvents<ChallengeInfo>(Data_Gameplay::Challenges(), id, challenge, "Challenge");
  CopyLocalState(previousEvents);
  if (!currentGameMode) return;
  // Keeps the chosen challenge, which may end while the player is choosing a car for it.
  if (const auto chosen = previousEvents.find(currentGameMode->id); chosen != previousEvents.end()) AddEventInfo(chosen->second);
}

void UserProgressData::ParseServerSpecialEventData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  for (const Value& data : EntriesOf(item->GetData()["specialEvents"]))
    ParseEvents<SpecialEventInfo>(Data_Series::Series(), data["stringID"].AsText(), data, "Special Event");
}

void UserProgressData::ParseServerChainEventData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  const Events previousEvents = std::exchange(events[::eGameMode::ChainEvent], {});
  for (const Value& data : EntriesOf(item->GetData()["chainEvents"]))
    ParseEvents<ChainEventInfo>(Data_Events::ChainEvents(), data["stringID"].AsText(), data, "Chain Event");
  CopyLocalState(previousEvents);
}

void UserProgressData::ParseCommunityEventData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  const auto setValid = [this](const std::string& id, bool to) {
    if (const auto info = std::dynamic_pointer_cast<CommunityEventInfo>(GetEventInfo(::eGameMode::Community, id)))
      info->IsValid = to;
  };
  for (auto& [id, info] : GetEventsOfType(::eGameMode::Community)) setValid(id, false);
  for (const Value& data : EntriesOf(item->GetData()["communityTotal"])) {
    ParseEvents<CommunityEventInfo>(Data_Events::Community(), data["stringID"].AsText(), data, "Community Event");
    setValid(data["stringID"].AsText(), true);
  }
}

void UserProgressData::ParseServerVersusData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  const Value& data = item->GetData();
  const Value& versusData = data.Has("versus") ? data["versus"] : data;
  for (auto& [id, versus] : versusData.AsMap()) ParseEvents<VersusInfo>(Data_Gameplay::Versus(), id, versus, "Versus");
}
