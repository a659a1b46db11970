#include "game/data/cars/DCar.h"
#include "core/RandomNorv.h"
#include "engine/core/Split.h"
#include "engine/interface/Colors.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/Manufacturers.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/data/sheets/upgrades/UpgradeCardDropRates.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"

void DCar::Init() {
  DPart::Init();
  rewardType = eRewardType::Car;
  splitParts = engine::Split(defaultParts, '\n');
  IsPlayable =
      inGame && rarity != eRarity::None && carType != eCarType::None && manufacturer != Data_Cars::Manufacturers().UNBRANDED();
  IsFoundInCase = !caseFoundIn.empty();
}

// Returns how probable the car's cards are in a draw, compared with other cars. That depends on tier and rarity.
float DCar::GetWeightFromRarity() const {
  if (tier < eCarTier::Tier1 || tier > eCarTier::Tier5) return 0;
  const auto& rates = Data_Upgrades::UpgradeCardDropRates().Item(int(tier) - int(eCarTier::Tier1))->dropRates;
  return size_t(rarity) < rates.size() ? rates[int(rarity)] : 0;
}

// ---- unlocking

bool DCar::HasUserLevelUnlockBeenMet() const { return !IsUserLevelUnlocked() || Storage::User().UserLevel() >= userUnlockLevel; }

bool DCar::HasLeagueUnlockBeenMet() const {
  if (!IsLeagueUnlocked()) return true;
  const auto versus = Storage::User().ProgressData().GetLeagueStanding();
  return versus && versus->CurrentLeagueIndex() >= versusLeagueUnlockLevel;
}

// ---- presets

engine::Shared<DCar::Descriptor> DCar::GetPresetDescriptor(int index) const {
  return size_t(index) < splitParts.size() ? engine::MakeShared<Descriptor>(splitParts[index]) : nullptr;
}
DCar::RandomPreset DCar::GetRandomPresetDescriptor() const {
  const int index = RandomNorv::RangeWithNewSeed(0, PartPresetsCount());
  return {.index = index, .descriptor = engine::MakeShared<Descriptor>(splitParts.at(index))};
}
std::string DCar::GetPresetSerializedDescriptor(int index) const {
  const bool exists = size_t(index) < splitParts.size();
  return exists ? splitParts[index] : GetDefaultSerializedDescriptor();
}
std::string DCar::GetRandomPresetSerializedDescriptor() const {
  return splitParts.at(RandomNorv::RangeWithNewSeed(0, PartPresetsCount()));
}

std::vector<std::string> DCar::GetCosmeticPartsFromCar(const Descriptor* descriptor) {
  std::vector<std::string> ids;
  if (descriptor) {
    for (int type = int(ePartType::Front); type <= int(ePartType::Decal); ++type)  // all but the car itself and its tyres
      if (Row<DPart> part = descriptor->GetPart(ePartType(type))) ids.push_back(part->id);
  }
  // "none" stands for an empty slot, which every player can choose.
  if (std::ranges::find(ids, "none") == ids.end()) ids.push_back("none");
  return ids;
}

// ---- numbers

eCarTier DCar::GetTierByPI(int pi) {
  constexpr int highestPIs[] = {750, 825, 925, 1100};  // highest performance index in each of the tiers 1 to 4
  const auto higherTiers = std::ranges::count_if(highestPIs, [&](int highestPI) { return pi > highestPI; });
  return eCarTier(int(eCarTier::Tier1) + int(higherTiers));
}

DamageState DCar::GetDamageState(float damage) {
  const auto limits = Data_Upgrades::Settings().Globals();
  if (damage < limits->carDamageWarning) return DamageState::Fine;
  return damage < limits->carDamageLimit ? DamageState::Warning : DamageState::Totalled;
}
engine::Color DCar::GetDamageColor(float damage) {
  static constexpr std::string_view colors[] = {"good", "accent", "danger"};  // for Fine, Warning and Totalled
  return *engine::FindColor(colors[int(GetDamageState(damage))]);
}

Row<DUpgradeData> DCar::TryGetCarUpgradeData(const std::string& id) {
  const Row<DCar> car = Data_Cars::car().Item(id);
  return car ? DUpgradeData::GetUpgradeData(car) : nullptr;
}
