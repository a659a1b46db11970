#include "game/profile/PlayerEvents.h"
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
using EventRow = Row<DGameMode>;  // each event is identified by the row of its game mode

// ---- any event

void PlayerEvents::AddEventInfo(Shared<EventInfo> eventInfo) {
  const EventRow event = eventInfo ? eventInfo->GameMode() : nullptr;
  if (!event) return;
  Shared<EventInfo>& entry = events[event->GameMode()][event->id];
  if (!entry) entry = eventInfo;
}

void PlayerEvents::RemoveEventInfo(Shared<EventInfo> eventInfo) {
  const EventRow event = eventInfo ? eventInfo->GameMode() : nullptr;
  if (event) events[event->GameMode()].erase(event->id);
}

const PlayerEvents::Events& PlayerEvents::GetEventsOfType(eGameMode gameMode) const {
  static const Events empty;
  const auto found = events.find(gameMode);
  return found == events.end() ? empty : found->second;
}

Shared<EventInfo> PlayerEvents::GetEventInfo(eGameMode mode, const std::string& ID) const {
  const Events& modeEvents = GetEventsOfType(mode);
  const auto found = modeEvents.find(ID);
  return found == modeEvents.end() ? nullptr : found->second;
}

Shared<EventInfo> PlayerEvents::GetEventInfo(EventRow event) const {
  return event ? GetEventInfo(event->GameMode(), event->id) : nullptr;
}

template <class Info> std::vector<Shared<Info>> PlayerEvents::ListEvents(eGameMode mode) const {
  std::vector<Shared<Info>> list;
  for (auto& [id, event] : GetEventsOfType(mode))
    if (const auto info = std::dynamic_pointer_cast<Info>(event)) list.push_back(info);
  return list;
}

bool PlayerEvents::HasNewEvent() const {
  for (const eGameMode mode : {eGameMode::ChainEvent, eGameMode::SpecialEvent})
    for (const auto& event : ListEvents<LiveEventInfo>(mode))
      if (!event->HasSeen()) return true;
  return false;
}

// ---- challenges and chain events

Shared<ChallengeInfo> PlayerEvents::GetChallengeInfo(EventRow event) const { return GetEventInfo<ChallengeInfo>(event); }

bool PlayerEvents::HasClaimableChallenge() const {
  for (Row<DChallenge> challenge : Data_Gameplay::Challenges())
    if (const auto info = GetChallengeInfo(challenge); info && info->HasPrize()) return true;
  return false;
}

Shared<ChainEventInfo> PlayerEvents::GetChainEventInfo(EventRow event) const { return GetEventInfo<ChainEventInfo>(event); }
Shared<ChainEventInfo> PlayerEvents::GetChainEventInfo(const std::string& id) const {
  return GetChainEventInfo(EventRow(Data_Events::ChainEvents().Item(id)));
}

// ---- series

Shared<SpecialEventInfo> PlayerEvents::GetSpecialEventInfo(EventRow event) const { return GetEventInfo<SpecialEventInfo>(event); }

Shared<SpecialEventInfo> PlayerEvents::GetSpecialEventInfoForCar(Row<DCar> carData) const {
  if (!carData) throw std::invalid_argument("carData");
  for (Row<DSpecialEvent> series : Data_Series::Series())
    if (series->eventCar == carData->id) return GetSpecialEventInfo(series);
  return nullptr;
}

Shared<SpecialEventInfo> PlayerEvents::GetSpecialEventClaimedCase() const {
  for (const auto& series : ListEvents<SpecialEventInfo>(eGameMode::SpecialEvent))
    if (series->ClaimedCase()) return series;
  return nullptr;
}

void PlayerEvents::CheckSpecialEventsCompletion() {
  for (const auto& series : ListEvents<SpecialEventInfo>(eGameMode::SpecialEvent)) series->CheckEndEventConditions();
}

// ---- community events and versus

Shared<CommunityEventInfo> PlayerEvents::GetCommunityEventInfo(EventRow event) const {
  return GetEventInfo<CommunityEventInfo>(event);
}

Shared<VersusInfo> PlayerEvents::GetVersusInfo(EventRow event) const { return GetEventInfo<VersusInfo>(event); }

Shared<VersusInfo> PlayerEvents::GetLeagueStanding() const {
  const auto oneOnOne = GetVersusInfo(Data_Gameplay::Versus().Versus_1v1());
  return oneOnOne ? oneOnOne : GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
}

// ---- server calls

// Returns true if the call has failed, and informs the player. Each parser checks this, since it may be called on its own.
static bool ReportIfFailed(Row<DServerCall> item, int error) {
  if (item && error == ErrorCode::SUCCESS) return false;
  ShowUnhandledError(item, error);
  return true;
}

Row<DServerCall> PlayerEvents::RefreshLiveEvents(const delegateLoaded& callback) {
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

Row<DServerCall> PlayerEvents::RefreshCommunityEvents(const delegateLoaded& callback) {
  const Row<DServerCall> call = Data_Common::ServerCalls().eventGetCommunity();
  call->Call(Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
    ParseCommunityEventData(item, error);
    callback(item, error);
  }));
  return call;
}

// ---- server responses

// Returns the entries of a response's table that describe an event: those with the event's id in "stringID".
static std::vector<Value> EntriesOf(const Value& table) {
  std::vector<Value> entries;
  for (auto& [key, data] : table.AsMap())
    if (data.Has("stringID")) entries.push_back(data);
  return entries;
}

// Passes the data to its event's state, creating the state if necessary. Logs errors, so that the other entries are still parsed.
template <class Info, class Sheet>
void PlayerEvents::ParseEvent(Sheet& sheet, const std::string& id, const Value& data, const char* eventType) {
  const auto row = sheet.Item(id);
  if (!row) return QuonLog::LogError(std::string(eventType) + " of ID " + id + " does not exist");
  try {
    Shared<EventInfo> info = GetEventInfo(row);
    if (!info) {
      info = engine::MakeShared<Info>(row);
      AddEventInfo(info);
    }
    info->ParseServerData(data);
  } catch (const std::exception& e) {
    QuonLog::LogError(std::string(eventType) + " " + id + " can't be read: " + e.what());
  }
}

// Used for challenges and chain events, of which each response creates new states. This can happen even during a race, if the
// connection was lost and is back.
void PlayerEvents::CopyLocalState(const Events& previousEvents) const {
  for (auto& [id, previous] : previousEvents)
    if (const auto info = GetEventInfo(previous->GameMode())) info->CopyLocalState(*previous);
}

// Returns the challenges in a response, by id. Some responses have them as "challenges", on their own or among all events. In
// others, the challenges are members of the response itself, beside members such as "time", which aren't maps.
static Value ChallengesIn(const Value& data) {
  if (data.Has("challenges")) return data["challenges"];
  if (data["events"].Has("challenges")) return data["events"]["challenges"];
  Value::Map challenges;
  for (auto& [id, member] : data.AsMap())
    if (member.IsMap()) challenges[id] = member;
  return challenges;
}

void PlayerEvents::ParseServerChallengeData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  const Value challenges = ChallengesIn(item->GetData());
  if (!challenges.IsMap()) return QuonLog::LogError("ParseServerChallengeData::challengeItems is null");

  const Events previousEvents = std::exchange(events[eGameMode::Challenge], {});
  for (auto& [id, challenge] : challenges.AsMap())
    ParseEvent<ChallengeInfo>(Data_Gameplay::Challenges(), id, challenge, "Challenge");
  CopyLocalState(previousEvents);

  // Keeps the challenge that the player has chosen, even if it has ended: the player may still be choosing a car for it.
  const EventRow chosenEvent = Storage::User().ProgressData().currentGameMode;
  if (!chosenEvent) return;
  if (const auto chosen = previousEvents.find(chosenEvent->id); chosen != previousEvents.end()) AddEventInfo(chosen->second);
}

// Series that are missing in the response stay: CheckSpecialEventsCompletion removes them after giving out their results.
void PlayerEvents::ParseServerSpecialEventData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  for (const Value& data : EntriesOf(item->GetData()["specialEvents"]))
    ParseEvent<SpecialEventInfo>(Data_Series::Series(), data["stringID"].AsText(), data, "Special Event");
}

void PlayerEvents::ParseServerChainEventData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  const Events previousEvents = std::exchange(events[eGameMode::ChainEvent], {});
  for (const Value& data : EntriesOf(item->GetData()["chainEvents"]))
    ParseEvent<ChainEventInfo>(Data_Events::ChainEvents(), data["stringID"].AsText(), data, "Chain Event");
  CopyLocalState(previousEvents);
}

// Events that are missing in the response are over. They stay, but are no longer valid.
void PlayerEvents::ParseCommunityEventData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  for (const auto& event : ListEvents<CommunityEventInfo>(eGameMode::Community)) event->IsValid = false;
  for (const Value& data : EntriesOf(item->GetData()["communityTotal"])) {
    const std::string& id = data["stringID"].AsText();
    ParseEvent<CommunityEventInfo>(Data_Events::Community(), id, data, "Community Event");
    if (const auto event = GetCommunityEventInfo(Data_Events::Community().Item(id))) event->IsValid = true;
  }
}

void PlayerEvents::ParseServerVersusData(Row<DServerCall> item, int error) {
  if (ReportIfFailed(item, error)) return;
  const Value& data = item->GetData();
  const Value& versusData = data.Has("versus") ? data["versus"] : data;
  for (auto& [id, versus] : versusData.AsMap()) ParseEvent<VersusInfo>(Data_Gameplay::Versus(), id, versus, "Versus");
}

// ---- not called by the game yet

Shared<LeaderboardEventInfo> PlayerEvents::GetLeaderboardEventInfo(EventRow event) const {
  return GetEventInfo<LeaderboardEventInfo>(event);
}

void PlayerEvents::RefreshChallenges(const delegateLoaded& callback) {
  constexpr double minRefreshInterval = 3;  // s
  const double now = engine::Clock::time;
  if (now < nextChallengeRefresh) return callback(nullptr, ErrorCode::SUCCESS);
  nextChallengeRefresh = now + minRefreshInterval;
  Data_Common::ServerCalls().challengeGetAllData()->Call(
      Value::List(), engine::To(this, [this, callback](Row<DServerCall> item, int error) {
        ParseServerChallengeData(item, error);
        callback(item, error);
      }));
}

void PlayerEvents::ClearCachedChallenges() { events[eGameMode::Challenge].clear(); }
void PlayerEvents::ClearCachedChainEvents() { events[eGameMode::ChainEvent].clear(); }
