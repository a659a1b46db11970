#pragma once
#include <string>
#include <vector>
#include "game/data/cars/CarFilters.h"
#include "game/meta/events/EventImages.h"
#include "game/meta/events/EventInfo.h"

// The player's state in an event that the server schedules in rounds, each with its own car restrictions.
class LiveEventInfo : public EventInfo {
 public:
  LiveEventInfo(Row<DGameMode> gameMode, std::string imageFolder);  // imageFolder: where the device keeps the event's images
  void ParseServerData(const engine::Value& eventData) override;
  void ResetData() { SetStartEndTimes(0, 0, 0); }  // clears the times, since the event is over

  // ---- taking part
  virtual bool HasEnteredEvent() const = 0;
  virtual bool HasPrize() const { return false; }                   // a prize can be claimed
  virtual bool IsRestrictedByGaragePower() const { return false; }  // the player's level is too low
  // True for an event that new players see, but can't enter before they have the garage power garagePowerForNewPlayers.
  virtual bool IsLockedForNewPlayer() const { return false; }
  static constexpr int garagePowerForNewPlayers = 2;

  // ---- permitted cars
  // One restriction for each round, beginning with the current one.
  const std::vector<CarRestriction>& CarRestrictions() const { return carRestrictionCalendar; }
  CarRestriction CarRestrictionCurrent() const {
    return carRestrictionCalendar.empty() ? CarRestriction() : carRestrictionCalendar[0];
  }
  virtual bool LendsCar() const { return false; }  // players drive a lent car instead of their own
  // Restrictions for all rounds. No event has any so far.
  const std::string& RestrictedCarID() const { return restrictedCarID; }  // id of the only car allowed; "": any car
  eCarType RestrictedCarType() const { return restrictedCarType; }
  eCarTier RestrictedCarTier() const { return restrictedCarTier; }
  eRarity RestrictedCarRarity() const { return restrictedCarRarity; }

  // ---- on the home screen
  bool HasSeen() const { return hasSeen; }  // the player has viewed the event; stored on the device
  void SetSeen();
  const EventImages& Images() const { return images; }
  virtual std::string BackupImageIdentifier() const { return ""; }  // name of the image used while the event's own is missing
  static void DeleteCachedEventBanners();

  // ---- not called by the game yet
  bool RequiresRefresh() const override;
  bool HasGotEventData() const { return responseCount > 1; }  // the first response may have only the times
  bool IsRequiredCarOwned() const;  // true if the player owns a car that the restrictions for all rounds permit

 protected:
  bool IsBelowRequiredLevel() const;  // for types of events that require a level

  EventImages images;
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
