#pragma once
#include <memory>
#include "game/data/cars/DCar.h"

class DGameMode;
class DRace;
class LiveEventInfo;
class MissionData;
class UserCarData;

// A rule that cars fulfil or not: who may enter a race, what a page of the garage shows.
class ICarFilter {
 public:
  virtual ~ICarFilter() = default;
  virtual bool Match(Row<DCar> car) const = 0;
};
using CarFilter = std::shared_ptr<const ICarFilter>;

template <class Filter> class WithDefault : public ICarFilter {
 public:
  static const CarFilter& Default() {  // one for all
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
  explicit OwnedCarFilter(bool includeSpecialCars = true) : mIncludeSpecialCars(includeSpecialCars) {}
  bool Match(Row<DCar> car) const override;

 private:
  bool mIncludeSpecialCars;
};

class UpgradeReadyCarFilter : public WithDefault<UpgradeReadyCarFilter> {
 public:
  bool Match(Row<DCar> car) const override;
};

class HeroCarFilter : public WithDefault<HeroCarFilter> {
 public:
  bool Match(Row<DCar> car) const override { return car->IsHeroUnlocked(); }
};

// Also the categories of the garage; None takes every car.
class TypeCarFilter : public ICarFilter {
 public:
  explicit TypeCarFilter(eCarType type = eCarType::None) : CarType(type) {}
  bool Match(Row<DCar> car) const override;
  eCarType CarType;
};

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
  explicit SingleCarFilter(const std::string& carId);  // an id that no car has: matches none
  explicit SingleCarFilter(const engine::Shared<UserCarData>& userCar);
  bool Match(Row<DCar> car) const override { return car == CarData; }
  Row<DCar> CarData;
};

class MultiCarFilter : public ICarFilter {
 public:
  MultiCarFilter() = default;
  explicit MultiCarFilter(const std::vector<Row<DCar>>& cars);  // without those that are none
  explicit MultiCarFilter(const std::vector<std::string>& carIds);
  explicit MultiCarFilter(const std::vector<engine::Shared<UserCarData>>& userCars);
  bool Match(Row<DCar> car) const override { return std::find(Cars.begin(), Cars.end(), car) != Cars.end(); }
  std::vector<Row<DCar>> Cars;
};

class NegateCarFilter : public ICarFilter {
 public:
  explicit NegateCarFilter(CarFilter filter) : mFilter(std::move(filter)) {}
  bool Match(Row<DCar> car) const override { return !mFilter->Match(car); }

 private:
  CarFilter mFilter;
};

class CompoundCarFilter : public ICarFilter {
 public:
  explicit CompoundCarFilter(std::vector<CarFilter> filters = {}) : Filters(std::move(filters)) {}
  std::vector<CarFilter> Filters;
};
class CompoundAllCarFilter : public CompoundCarFilter {
 public:
  using CompoundCarFilter::CompoundCarFilter;
  bool Match(Row<DCar> car) const override;
};
class CompoundAnyCarFilter : public CompoundCarFilter {
 public:
  using CompoundCarFilter::CompoundCarFilter;
  bool Match(Row<DCar> car) const override;
};

// Which cars may enter a live event: those that any of the lists names.
struct CarRestriction {
  std::vector<eCarType> carTypes;
  std::vector<std::string> carIds;
  std::vector<eRarity> carRarities;
  bool HasAnyRestrictions() const { return !carTypes.empty() || !carIds.empty() || !carRarities.empty(); }
};

// The rule of a race, a mode, a mission or an event; any car without one. Of a car, a type and a tier only the first counts.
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
