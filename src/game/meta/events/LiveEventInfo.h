#pragma once
#include <string>
#include <vector>
#include "game/data/cars/CarFilters.h"
#include "game/meta/events/EventImages.h"
#include "game/meta/events/EventInfo.h"

// The player's state in an event that the server schedules in rounds, each with its own car restrictions.
class LiveEventInfo : public EventInfo {
 public:
  LiveEventInfo(Row<DGameMode> gameMode, std::string imageFolder);
  void ParseServerData(const engine::Value& eventData) override;
  void ResetData() { SetStartEndTimes(0, 0, 0); }  // the event is over: forgets its times

  bool HasSeen() const { return hasSeen; }  // the player has viewed it; stored on the device
  void SetSeen();
  const EventImages& Images() const { return images; }
  virtual std::string BackupImageIdentifier() const { return ""; }  // name of the image used while the event's own is missing
  virtual bool IsRestrictedByGaragePower() const { return false; }  // true if the player's level is too low
  // True for an event that new players see, but can't enter before they have the garage power garagePowerForNewPlayers.
  virtual bool IsLockedForNewPlayer() const { return false; }
  static constexpr int garagePowerForNewPlayers = 2;
  virtual bool HasEnteredEvent() const = 0;        // the player takes part, or has a rank
  virtual bool HasPrize() const { return false; }  // a prize can be claimed
  static void DeleteCachedEventBanners();

  // ---- permitted cars, in the current and the following rounds
  CarRestriction CarRestrictionCurrent() const {
    return carRestrictionCalendar.empty() ? CarRestriction() : carRestrictionCalendar[0];
  }
  const std::vector<CarRestriction>& CarRestrictions() const { return carRestrictionCalendar; }
  virtual bool LendsCar() const { return false; }  // true if players drive a lent car instead of their own

  // ---- restrictions for all rounds; no event has any so far
  const std::string& RestrictedCarID() const { return restrictedCarID; }  // id of the only car allowed; "": any car
  eCarType RestrictedCarType() const { return restrictedCarType; }
  eCarTier RestrictedCarTier() const { return restrictedCarTier; }
  eRarity RestrictedCarRarity() const { return restrictedCarRarity; }
  bool IsRequiredCarOwned() const;  // true if the player owns a car that these restrictions permit

  // ---- not called by the game yet
  bool RequiresRefresh() const override;
  bool HasGotEventData() const { return responseCount > 1; }  // the first response may have only the times

 protected:
  EventImages images;
  bool IsBelowRequiredLevel() const;  // for types of events that require a level
  std::string restrictedCarID;
  eCarType restrictedCarType = eCarType::None;
  eCarTier restrictedCarTier = eCarTier::None;
  eRarity restrictedCarRarity = eRarity::None;

 private:
  std::vector<CarRestriction> carRestrictionCalendar;
  int responseCount = 0;
  bool hasSeen = false;
};

// The player's state in a ladder event. The game doesn't have such events yet.
class LadderEventInfo : public LiveEventInfo {
 public:
  explicit LadderEventInfo(Row<DGameMode> gameMode) : LiveEventInfo(gameMode, "") {}
  bool HasEnteredEvent() const override { return false; }
};
