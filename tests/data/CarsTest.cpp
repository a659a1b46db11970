#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/core/Scene.h"
#include "engine/interface/Graphics.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/front.h"
#include "game/data/sheets/cars/wing.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

using Type = DPart::ePartType;

TEST(Cars, TierFollowsFromTheIndex) {
  for (auto [index, tier] : {std::pair(750, 1), {751, 2}, {825, 2}, {826, 3}, {925, 3}, {926, 4}, {1100, 4}, {1101, 5}})
    EXPECT_EQ(int(DCar::GetTierByPI(index)), tier) << index;
}

TEST(Cars, PartsFitTheirOwnCarOrThoseOfTheirLists) {
  DCar mine, other;
  DPart part;
  part.partType = Type::Wing;
  EXPECT_TRUE(DPart::IsPartValidForCar(&mine, &part));
  part.filterBlack = {&mine};
  EXPECT_FALSE(DPart::IsPartValidForCar(&mine, &part));
  part.filterWhite = {&mine};
  EXPECT_TRUE(DPart::IsPartValidForCar(&mine, &part)) << "a white list replaces the black list";
  EXPECT_FALSE(DPart::IsPartValidForCar(&other, &part));
  part.car = &other;
  EXPECT_TRUE(DPart::IsPartValidForCar(&other, &part));
  EXPECT_FALSE(DPart::IsPartValidForCar(&mine, &part));
  EXPECT_FALSE(DPart::IsPartValidForCar(&other, &other)) << "cars aren't parts of cars";
}

TEST(Cars, PartsAreFoundByTypeAndId) {
  const Row<DCar> civic = Data_Cars::car().civic();
  EXPECT_EQ(DPart::GetPart(Type::Wing, "none"), DPart::GetNonePart(Type::Wing));
  EXPECT_TRUE(DPart::GetNonePart(Type::Wing)->IsNonePart);
  EXPECT_EQ(DPart::GetNonePart(Type::Rim), nullptr);
  EXPECT_EQ(DPart::FindPart("civic", /*includeCars=*/true), Row<DPart>(civic));
  EXPECT_EQ(DPart::FindPart("civic"), nullptr);
  EXPECT_EQ(DPart::FindPart("tyre01", /*includeCars=*/true), nullptr);  // FindPart ignores tyres

  const auto fronts = DPart::GetPartsForCar(civic, Type::Front);
  ASSERT_GT(fronts.size(), 3u);
  for (Row<DPart> front : fronts) EXPECT_EQ(front->car, civic);
  EXPECT_EQ(fronts[0], DPart::GetFirstPartForCar(civic, Type::Front));
  EXPECT_THAT(fronts, testing::Contains(DPart::GetRandomPartForCar(civic, Type::Front)));
  EXPECT_TRUE(DPart::GetPartsForCar(civic, Type::Car).empty());
}

TEST(Cars, PresetsBeyondTheLastAreTheDefaultLook) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const int count = civic->PartPresetsCount();
  EXPECT_GT(count, 1);
  for (int i = 0; i < count; ++i) EXPECT_EQ(civic->GetPresetDescriptor(i)->Serialize(), civic->GetPresetSerializedDescriptor(i));
  EXPECT_EQ(civic->GetPresetSerializedDescriptor(count), civic->GetDefaultSerializedDescriptor());
  EXPECT_EQ(civic->GetPresetDescriptor(count), nullptr);
}

TEST(Cars, CosmeticPartsIncludeNone) {
  const auto look = Data_Cars::car().escort()->GetDefaultDescriptor();  // this car has a part of every kind except a wing
  const std::vector<std::string> parts = DCar::GetCosmeticPartsFromCar(look.get());
  EXPECT_EQ(parts.size(), 8u);  // seven parts, and the id "none" for the wing
  EXPECT_EQ(parts.back(), "none");
}

TEST(Cars, RandomCarsMatchTheRequest) {
  constexpr int performance = 800, tolerance = 30;
  for (int i = 0; i < 50; ++i) {
    const Row<DCar> car = DCar::GetRandomCar({}, performance, tolerance);
    EXPECT_TRUE(car->IsPlayable) << car->id;
    EXPECT_FALSE(car->IsHeroUnlocked()) << car->id;
    const auto upgrades = DUpgradeData::GetUpgradeData(car);
    EXPECT_LE(upgrades->CalculatePI(0), performance + tolerance) << car->id;
    EXPECT_GE(upgrades->CalculatePI(upgrades->maxUpgradeLevel), performance - tolerance) << car->id;
  }
  EXPECT_EQ(DCar::GetRandomCar({}, [](Row<DCar>) { return false; }), nullptr);
}

TEST(Cars, RestrictionsCombineTypeTierAndModel) {
  const Row<DCar> civic = Data_Cars::car().civic(), none;  // street, tier 1
  const struct {
    Row<DCar> car;
    DCar::Restriction restriction;
    bool allowed;
  } cases[] = {
      {civic, {}, true},
      {civic, {.type = eCarType::Street, .tier = eCarTier::Tier1, .cars = {"escort", "civic"}}, true},
      {civic, {.type = eCarType::Street, .tier = eCarTier::Tier2}, false},
      {civic, {.type = eCarType::Muscle, .cars = {"civic"}}, false},
      {civic, {.cars = {"escort"}}, false},
      {civic, {.cars = {/*permits every car*/ "", "escort"}}, true},
      {none, {.cars = {""}}, true},
      {none, {.tier = eCarTier::Tier1}, false},
  };
  for (auto& [car, restriction, allowed] : cases)
    EXPECT_EQ(DCar::ValidateCarRestriction(car, restriction), allowed)
        << (car ? "civic" : "no car") << ", type " << engine::EnumNames<eCarType>::Of(restriction.type) << ", tier "
        << engine::EnumNames<eCarTier>::Of(restriction.tier) << ", " << restriction.cars.size() << " cars permitted";
}

// Lists for developers show cars as "category/id".
TEST(Cars, CarsAreFoundByTheirPopupId) {
  const Row<DCar> civic = Data_Cars::car().civic();
  EXPECT_EQ(DCar::PopupIdToCarId(DCar::CarToPopupId(civic)), "civic");
  EXPECT_EQ(DCar::CarToPopupId(civic), "Street/civic");
  EXPECT_EQ(DCar::PopupIdToCarId("civic"), "civic");
}

TEST(Cars, CategoriesAreNamedAfterTheirType) {
  EXPECT_EQ(DCar::GetCategoryFilterCopy(eCarType::Street), Data_Cars::car().civic()->GetCarTypeCopy()->en);
  EXPECT_EQ(DCar::GetCategoryFilterCopy(eCarType::MAX), "ERROR - car type MAX not found");
}

// Most car names are shown in capitals. Some contain tags that set the case of their letters.
TEST(Cars, LabelsShowMostNamesInCapitals) {
  const auto object = engine::SceneObject::Create("Name");
  const engine::Ref<engine::TextLabel> label = object->Add<engine::TextLabel>();
  DCar car;
  for (auto [name, letters] :
      {std::pair("Nemesis", engine::eLetters::Upper), {"<Lowercase>ctr</lowercase>3", engine::eLetters::AsWritten}}) {
    car.en = name;
    DCar::SetTextFieldToCarDisplayName(label, &car);
    EXPECT_EQ(label->Text(), name);
    EXPECT_EQ(label->Letters(), letters) << name;
  }
  DCar::SetTextFieldToCarDisplayName(/*textField=*/nullptr, &car);  // has no effect, like the next line
  DCar::SetTextFieldToCarDisplayName(label, /*car=*/nullptr);
  EXPECT_EQ(label->Text(), car.en);
}
