/*
 * Checks the rules of parts and cars: which parts fit a car, how looks follow from presets, how
 * random and restricted cars are chosen, and how names are shown. The fitting rules are tested on
 * bare objects from the PartOfACar fixture, while the other tests mostly use rows of the sheets. A
 * DCar also serves as a DPart, which lets the search for parts return cars too.
 */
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

// ---- parts

struct PartOfACar : testing::Test {
  // These objects are made anew for each test, so a list set in one has no effect on the next. The
  // two cars have the same default values and differ only in their identity.
  DCar car;
  DCar otherCar;
  DPart part;
  PartOfACar() { part.partType = Type::Wing; }
};

TEST_F(PartOfACar, FitsAllCarsWithoutAList) { EXPECT_TRUE(DPart::IsPartValidForCar(&car, &part)); }

TEST_F(PartOfACar, DoesNotFitCarsOfItsBlackList) {
  part.filterBlack = {&car};
  EXPECT_FALSE(DPart::IsPartValidForCar(&car, &part));
  EXPECT_TRUE(DPart::IsPartValidForCar(&otherCar, &part));
}

TEST_F(PartOfACar, FitsOnlyCarsOfItsWhiteList) {
  part.filterWhite = {&car};
  part.filterBlack = {&car};  // has no effect together with a white list
  EXPECT_TRUE(DPart::IsPartValidForCar(&car, &part));
  EXPECT_FALSE(DPart::IsPartValidForCar(&otherCar, &part));
}

TEST_F(PartOfACar, FitsOnlyItsOwnCar) {
  // The part's own car comes first: car fits though it isn't on the white list, and otherCar
  // doesn't though it is. The order of precedence is own car, white list, black list.
  part.car = &car;
  part.filterWhite = {&otherCar};  // has no effect on the part of a certain car
  EXPECT_TRUE(DPart::IsPartValidForCar(&car, &part));
  EXPECT_FALSE(DPart::IsPartValidForCar(&otherCar, &part));
}

// A DCar can be passed as a part, so the compiler doesn't stop this call and the check has to
// refuse it.
TEST_F(PartOfACar, IsNotACar) { EXPECT_FALSE(DPart::IsPartValidForCar(&car, &car)); }

TEST(Cars, PartsAreFoundById) {
  // Row 0 is the part for "none", so this takes the first real wing.
  const Row<DPart> wing = Data_Cars::wing().Item(1);
  EXPECT_EQ(DPart::FindPart(wing->id), wing);
  EXPECT_EQ(DPart::FindPart("tyre01", /*includeCars=*/true), nullptr) << "the search leaves out tyres";
  // Cars are found only on request; otherwise their ids give null.
  EXPECT_EQ(DPart::FindPart("civic"), nullptr);
  EXPECT_EQ(DPart::FindPart("civic", /*includeCars=*/true), Row<DPart>(Data_Cars::car().civic()));
}

TEST(Cars, OnlyOptionalPartsHaveARowForNone) {
  const Row<DPart> noWing = DPart::GetNonePart(Type::Wing);
  EXPECT_EQ(DPart::GetPart(Type::Wing, "none"), noWing);
  EXPECT_TRUE(noWing->IsNonePart);
  // There is no empty row for rims, so callers must expect null for such a type.
  EXPECT_EQ(DPart::GetNonePart(Type::Rim), nullptr);
}

TEST(Cars, HavePartsOfTheirOwn) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const std::vector<Row<DPart>> fronts = DPart::GetPartsForCar(civic, Type::Front);
  // ASSERT, not EXPECT, because the test goes on to use fronts[0].
  ASSERT_GT(fronts.size(), 3u);
  for (Row<DPart> front : fronts) EXPECT_EQ(front->car, civic);
  EXPECT_EQ(DPart::GetFirstPartForCar(civic, Type::Front), fronts[0]);
  EXPECT_THAT(fronts, testing::Contains(DPart::GetRandomPartForCar(civic, Type::Front)));
  EXPECT_TRUE(DPart::GetPartsForCar(civic, Type::Car).empty());
}

// ---- looks

TEST(Cars, PresetsBeyondTheLastAreTheDefaultLook) {
  const Row<DCar> civic = Data_Cars::car().civic();
  const int count = civic->PartPresetsCount();
  EXPECT_GT(count, 1);
  for (int preset = 0; preset < count; ++preset)
    EXPECT_EQ(civic->GetPresetDescriptor(preset)->Serialize(), civic->GetPresetSerializedDescriptor(preset));
  // The index count is one past the last preset. The serialized form falls back to the default
  // look there, but the descriptor is null, so callers of GetPresetDescriptor must check the index
  // or the result.
  EXPECT_EQ(civic->GetPresetSerializedDescriptor(count), civic->GetDefaultSerializedDescriptor());
  EXPECT_EQ(civic->GetPresetDescriptor(count), nullptr);
}

TEST(Cars, CosmeticPartsIncludeNone) {
  const auto look = Data_Cars::car().escort()->GetDefaultDescriptor();  // this car has a part of every kind except a wing
  const std::vector<std::string> parts = DCar::GetCosmeticPartsFromCar(look.get());
  EXPECT_EQ(parts.size(), 8u);  // seven parts, and the id "none" for the wing
  EXPECT_EQ(parts.back(), "none");
}

// ---- choosing cars

TEST(Cars, TierFollowsFromThePerformanceIndex) {
  // The cases lie in pairs on both sides of each limit: 750, 825, 925 and 1100 are the highest
  // indices of tiers 1 to 4.
  const struct {
    int performanceIndex;
    int tier;
  } cases[] = {{750, 1}, {751, 2}, {825, 2}, {826, 3}, {925, 3}, {926, 4}, {1100, 4}, {1101, 5}};
  for (const auto& [performanceIndex, tier] : cases) EXPECT_EQ(int(DCar::GetTierByPI(performanceIndex)), tier) << performanceIndex;
}

TEST(Cars, RandomCarsCanReachTheRequestedPerformance) {
  constexpr int performance = 800;
  constexpr int tolerance = 30;
  // A single draw could be right by chance.
  for (int draw = 0; draw < 50; ++draw) {
    const Row<DCar> car = DCar::GetRandomCar({}, performance, tolerance);
    const Row<DUpgradeData> upgrades = DUpgradeData::GetUpgradeData(car);
    // The car's range from no upgrades to all of them must overlap 770 to 830. One that goes from
    // 700 to 760 would be too weak, and one that starts at 840 too strong.
    EXPECT_LE(upgrades->CalculatePI(0), performance + tolerance) << car->id;
    EXPECT_GE(upgrades->CalculatePI(upgrades->maxUpgradeLevel), performance - tolerance) << car->id;
  }
}

TEST(Cars, RandomCarsAreNeitherTrafficNorPrizes) {
  for (int draw = 0; draw < 50; ++draw) {
    const Row<DCar> car = DCar::GetRandomCar();
    EXPECT_TRUE(car->IsPlayable) << car->id;
    EXPECT_FALSE(car->IsHeroUnlocked()) << car->id;
  }
}

TEST(Cars, NoRandomCarIsFoundIfNoneIsSuitable) {
  // The condition refuses each car, and the call then returns null, so callers with a narrow
  // condition must be ready for that.
  EXPECT_EQ(DCar::GetRandomCar({}, [](Row<DCar>) { return false; }), nullptr);
}

TEST(Cars, RestrictionsCombineTypeTierAndModel) {
  const Row<DCar> civic = Data_Cars::car().civic();  // street, tier 1
  // Type, tier and model must all fit, while one match in the list of models is enough. A field
  // that is left out sets no limit.
  const struct {
    const char* what;
    DCar::Restriction restriction;
    bool allowed;
  } cases[] = {
      {"none", {}, true},
      {"all match", {.type = eCarType::Street, .tier = eCarTier::Tier1, .cars = {"escort", "civic"}}, true},
      {"another tier", {.type = eCarType::Street, .tier = eCarTier::Tier2}, false},
      {"another type", {.type = eCarType::Muscle, .cars = {"civic"}}, false},
      {"another model", {.cars = {"escort"}}, false},
      {"an empty cell, which permits all models", {.cars = {"", "escort"}}, true},
  };
  for (const auto& c : cases) EXPECT_EQ(DCar::ValidateCarRestriction(civic, c.restriction), c.allowed) << c.what;
}

TEST(Cars, RestrictionsNeedACar) {
  // Without a car, a real restriction can't be met. The list {""} below permits all models, so
  // there is nothing to fail.
  EXPECT_FALSE(DCar::ValidateCarRestriction(/*car=*/nullptr, {.tier = eCarTier::Tier1}));
  EXPECT_TRUE(DCar::ValidateCarRestriction(/*car=*/nullptr, {.cars = {""}})) << "this isn't a restriction";
}

// ---- names

// Lists for developers show cars as "category/id".
TEST(Cars, CarsAreFoundByTheirPopupId) {
  // PopupIdToCarId drops the category and the slash, and returns an id without a slash unchanged.
  const Row<DCar> civic = Data_Cars::car().civic();
  EXPECT_EQ(DCar::PopupIdToCarId(DCar::CarToPopupId(civic)), "civic");
  EXPECT_EQ(DCar::CarToPopupId(civic), "Street/civic");
  EXPECT_EQ(DCar::PopupIdToCarId("civic"), "civic");
}

TEST(Cars, CategoriesAreNamedAfterTheirType) {
  EXPECT_EQ(DCar::GetCategoryFilterCopy(eCarType::Street), Data_Cars::car().civic()->GetCarTypeCopy()->en);
  // A type without a name gives an error text instead of an exception.
  EXPECT_EQ(DCar::GetCategoryFilterCopy(eCarType::MAX), "ERROR - car type MAX not found");
}

// Most car names are shown in capitals. Some contain tags that set the case of their letters.
TEST(Cars, LabelsShowMostNamesInCapitals) {
  const auto label = engine::SceneObject::Create("Name")->Add<engine::TextLabel>();
  const std::pair<const char*, engine::eLetters> cases[] = {
      {"Nemesis", engine::eLetters::Upper},
      {"<Lowercase>ctr</lowercase>3", engine::eLetters::AsWritten},
  };
  DCar car;
  // Both names go to the same label, so the second one must also undo the capitals set by the
  // first.
  for (const auto& [name, letters] : cases) {
    car.en = name;
    DCar::SetTextFieldToCarDisplayName(label, &car);
    EXPECT_EQ(label->Text(), name);
    EXPECT_EQ(label->Letters(), letters) << name;
  }
}

TEST(Cars, LabelsKeepTheirTextWithoutACar) {
  const auto label = engine::SceneObject::Create("Name")->Add<engine::TextLabel>();
  label->SetText("Civic");
  // A null car leaves the label as it was, so an old name stays visible until the caller changes
  // it.
  DCar::SetTextFieldToCarDisplayName(label, /*car=*/nullptr);
  EXPECT_EQ(label->Text(), "Civic");
  DCar::SetTextFieldToCarDisplayName(/*textField=*/nullptr, Data_Cars::car().civic());  // does nothing
}
