#pragma once
#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>
#include "game/data/cars/DCar.h"

class DGameMode;
class DRace;
class LiveEventInfo;
class MissionData;
class UserCarData;

// A condition for cars, for example to enter a race, or to appear on a page of the garage.
class ICarFilter {
 public:
  virtual ~ICarFilter() = default;
  virtual bool Match(Row<DCar> car) const = 0;
};
using CarFilter = std::shared_ptr<const ICarFilter>;  // several lists can share a filter

// Base of filters without parameters, of which one instance is enough.
template <class Filter> class WithDefault : public ICarFilter {
 public:
  static const CarFilter& Default() {  // shared instance
    static const CarFilter filter = std::make_shared<Filter>();
    return filter;
  }
};

class AnyCarFilter : public WithDefault<AnyCarFilter> {
 public:
  bool Match(Row<DCar>) const override { return true; }
};

class OwnedCarFilter : public WithDefault<OwnedCarFilter> {
 public:
  explicit OwnedCarFilter(LoanedCars loaned = LoanedCars::Include) : loaned(loaned) {}
  bool Match(Row<DCar> car) const override;

 private:
  LoanedCars loaned;
};

// Matches the player's cars that can be upgraded now.
class UpgradeReadyCarFilter : public WithDefault<UpgradeReadyCarFilter> {
 public:
  bool Match(Row<DCar> car) const override;
};

// Matches the cars that are prizes of series.
class HeroCarFilter : public WithDefault<HeroCarFilter> {
 public:
  bool Match(Row<DCar> car) const override { return car->IsHeroUnlocked(); }
};

// Matches the cars of a type, or of a category of the garage, such as Owned or Hero. None matches every car.
class TypeCarFilter : public ICarFilter {
 public:
  explicit TypeCarFilter(eCarType type = eCarType::None) : CarType(type) {}
  bool Match(Row<DCar> car) const override;
  eCarType CarType;
};

// Matches exactly that tier, although a race itself also admits cars of a better one: see DGameMode::IsSelectedCarValid.
class TierCarFilter : public ICarFilter {
 public:
  explicit TierCarFilter(eCarTier tier = eCarTier::None) : CarTier(tier) {}
  bool Match(Row<DCar> car) const override { return car->tier == CarTier; }
  eCarTier CarTier;
};

class RarityCarFilter : public ICarFilter {
 public:
  explicit RarityCarFilter(eRarity rarity = eRarity::None) : CarRarity(rarity) {}
  bool Match(Row<DCar> car) const override { return car->rarity == CarRarity; }
  eRarity CarRarity;
};

class SingleCarFilter : public ICarFilter {
 public:
  explicit SingleCarFilter(Row<DCar> carData = nullptr) : CarData(carData) {}
  explicit SingleCarFilter(const std::string& carId);  // matches no car if the id is unknown
  explicit SingleCarFilter(const engine::Shared<UserCarData>& userCar);
  bool Match(Row<DCar> car) const override { return car == CarData; }
  Row<DCar> CarData;
};

class CompoundCarFilter : public ICarFilter {
 public:
  explicit CompoundCarFilter(std::vector<CarFilter> filters = {}) : Filters(std::move(filters)) {}
  std::vector<CarFilter> Filters;
};
class CompoundAllCarFilter : public CompoundCarFilter {
 public:
  using CompoundCarFilter::CompoundCarFilter;
  bool Match(Row<DCar> car) const override;  // true if all of the filters match
};
class CompoundAnyCarFilter : public CompoundCarFilter {
 public:
  using CompoundCarFilter::CompoundCarFilter;
  bool Match(Row<DCar> car) const override;  // true if any of the filters matches
};

// The cars that may enter a live event: those whose type, id or rarity is in one of the lists.
struct CarRestriction {
  std::vector<eCarType> carTypes;
  std::vector<std::string> carIds;
  std::vector<eRarity> carRarities;
  bool HasAnyRestrictions() const { return !carTypes.empty() || !carIds.empty() || !carRarities.empty(); }
};

// Creates the filter for the restrictions of a race, a game mode, a mission or an event; without any, all cars match. If a car, a
// type and a tier are given, only the first of them counts.
class CarFilters {
 public:
  static CarFilter Create(Row<DRace> race);
  static CarFilter Create(Row<DGameMode> gameMode);
  static CarFilter Create(const MissionData* mission);
  static CarFilter Create(const LiveEventInfo* eventInfo);
  static CarFilter Create(const CarRestriction& restriction);

 private:
  static CarFilter Create(const std::string& carId, eCarType type, eCarTier tier);
};

// ---- not used by the game yet

class MultiCarFilter : public ICarFilter {
 public:
  MultiCarFilter() = default;
  // These constructors skip unknown cars.
  explicit MultiCarFilter(const std::vector<Row<DCar>>& cars);
  explicit MultiCarFilter(const std::vector<std::string>& carIds);
  explicit MultiCarFilter(const std::vector<engine::Shared<UserCarData>>& userCars);
  bool Match(Row<DCar> car) const override { return std::ranges::find(Cars, car) != Cars.end(); }
  std::vector<Row<DCar>> Cars;
};

class NegateCarFilter : public ICarFilter {
 public:
  explicit NegateCarFilter(CarFilter filter) : Filter(std::move(filter)) {}
  bool Match(Row<DCar> car) const override { return !Filter->Match(car); }
  CarFilter Filter;
};
