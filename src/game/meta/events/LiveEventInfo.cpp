/*
 * Applies the server's answers to the state of an event: its round, times, seed, images and car
 * restrictions. An empty answer clears the times and returns early, so the other round data stays
 * as the last full answer left it. Whether the player has seen the event is separate from this: it
 * is read from storage on construction and written back by SetSeen.
 */
#include "game/meta/events/LiveEventInfo.h"
#include "core/extensions/ArrayExtensions.h"
#include "core/extensions/EnumHelpers.h"
#include "engine/storage/Files.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"

using ArrayExtensions::TryAdd;
using engine::Value;
using EnumHelpers::ToEnum;

// The key has no round number, so an event seen in one round still counts as seen in the next.
static std::string SeenKey(const EventInfo& event) { return "liveEventSeen" + event.ID(); }

// The base class is initialised first, so ID() is already valid for the image names and the
// storage key.
LiveEventInfo::LiveEventInfo(Row<DGameMode> gameMode, std::string imageFolder)
    : EventInfo(gameMode), images(ID(), std::move(imageFolder)), hasSeen(Storage::Get(SeenKey(*this), false)) {}

void LiveEventInfo::SetSeen() {
  hasSeen = true;
  Storage::Set(SeenKey(*this), true);
}

void LiveEventInfo::DeleteCachedEventBanners() {
  engine::Files::Delete(engine::Files::DataFolder() + "/" + EventImages::bannerFolder);
}

// Types and rarities that the game doesn't know become None, which matches no playable car.
static CarRestriction ParseCarRestriction(const Value& data) {
  CarRestriction restriction;
  for (const Value& type : data["carTypes"].AsList()) TryAdd(restriction.carTypes, ToEnum(type.AsText(), eCarType::None));
  for (const Value& car : data["carNames"].AsList()) TryAdd(restriction.carIds, car.AsText());
  for (const Value& rarity : data["carRarities"].AsList()) TryAdd(restriction.carRarities, ToEnum(rarity.AsText(), eRarity::None));
  return restriction;
}

void LiveEventInfo::ParseServerData(const Value& eventData) {
  EventInfo::ParseServerData(eventData);
  // Counted before the check for an empty answer, so empty answers count for HasGotEventData too.
  ++responseCount;
  const bool isOver = !eventData.Count();
  if (isOver) return ResetData();

  roundNumber = eventData["eventRoundID"].AsInt();
  SetStartEndTimes(TicksOf(eventData, "eventStart"), TicksOf(eventData, "eventEnd"), TicksOf(eventData, "nextRound"));
  seed = eventData.Has("seed") ? eventData["seed"].AsInt() : -1;
  images.ParseAndRetrieve(eventData);
  if (!eventData.Has("restrictions")) return;  // keeps the previous restrictions
  // Rebuilt from scratch, so an empty list removes all restrictions and CarRestrictionCurrent
  // returns a default one.
  carRestrictionCalendar.clear();
  for (const Value& round : eventData["restrictions"].AsList()) carRestrictionCalendar.push_back(ParseCarRestriction(round));
}

bool LiveEventInfo::IsBelowRequiredLevel() const { return Storage::User().RawLevel() < GameMode()->userLevelRequired; }

// ---- not called by the game yet

bool LiveEventInfo::RequiresRefresh() const { return !IsRefreshing() && (!HasGotEventData() || EventInfo::RequiresRefresh()); }

// A restricted type takes precedence, and the id is then ignored. With neither set, the result is
// true. Lent cars don't count.
bool LiveEventInfo::IsRequiredCarOwned() const {
  const UserGarageData& garage = Storage::User().GarageData();
  if (restrictedCarType != eCarType::None) return garage.IsCarInGarage(restrictedCarType, LoanedCars::Exclude);
  return restrictedCarID.empty() || garage.IsCarInGarage(restrictedCarID, LoanedCars::Exclude);
}
