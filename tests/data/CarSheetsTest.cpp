#include <gtest/gtest.h>
#include <algorithm>
#include <cstddef>
#include "game/data/sheets/cars/CarTiers.h"
#include "game/data/sheets/cars/CarTypes.h"
#include "game/data/sheets/cars/Manufacturers.h"
#include "game/data/sheets/cars/PartTypes.h"
#include "game/data/sheets/cars/SubCategory.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/decal.h"
#include "game/data/sheets/cars/front.h"
#include "game/data/sheets/cars/hood.h"
#include "game/data/sheets/cars/paint.h"
#include "game/data/sheets/cars/rim.h"
#include "game/data/sheets/cars/tyre.h"
#include "game/data/sheets/cars/wing.h"

namespace {

enum class Fitting { None, One, Several };

Fitting FittingOf(std::ptrdiff_t count) {
  if (count == 0) return Fitting::None;
  return count == 1 ? Fitting::One : Fitting::Several;
}

}  // namespace

// The columns filterWhite and filterBlack say which cars a part fits.
TEST(CarSheets, ListsSayWhichPartsFitACar) {
  const struct {
    const char* car;
    Rows<DPart> parts;
    Fitting fitting;
  } cases[] = {
      {"nissan240sx", Data_Cars::wing().As<DPart>(), Fitting::Several},
      {"vorlan", Data_Cars::wing().As<DPart>(), Fitting::None},
      {"brzsti", Data_Cars::wing().As<DPart>(), Fitting::One},
      {"suv", Data_Cars::wing().As<DPart>(), Fitting::One},
      {"suv", Data_Cars::paint().As<DPart>(), Fitting::Several},
      {"flipcar", Data_Cars::paint().As<DPart>(), Fitting::One},
      {"flipcar", Data_Cars::decal().As<DPart>(), Fitting::None},
      {"challenger1970", Data_Cars::rim().As<DPart>(), Fitting::Several},
  };
  for (auto& c : cases) {
    const Row<DCar> car = Data_Cars::car().Item(c.car);
    const auto count = std::ranges::count_if(c.parts.List(), [&](Row<DPart> part) { return part->IsAllowedForCar(car); });
    EXPECT_EQ(FittingOf(count), c.fitting) << c.car << ", " << c.parts[0]->id << ": " << count;
    EXPECT_LT(count, c.parts.Length()) << c.car << ", " << c.parts[0]->id << ": some parts should fit only other cars";
  }
}

TEST(CarSheets, OrderFollowsTheEnumerations) {
  for (int i = 0; i < int(DPart::ePartType::MAX); ++i)
    EXPECT_EQ(Data_Cars::PartTypes().Item(i)->id, engine::EnumNames<DPart::ePartType>::Of(DPart::ePartType(i)));
  for (int i = 0; i < int(eCarType::MAX); ++i)
    EXPECT_EQ(Data_Cars::CarTypes().Item(i)->id, engine::EnumNames<eCarType>::Of(eCarType(i)));
  for (int i = 0; i <= int(eCarTier::Tier5); ++i)
    EXPECT_EQ(Data_Cars::CarTiers().Item(i)->id, engine::EnumNames<eCarTier>::Of(eCarTier(i)));
  EXPECT_EQ(Data_Cars::wing().none(), Data_Cars::wing().Item(0));  // the empty parts
  EXPECT_EQ(Data_Cars::decal().noned(), Data_Cars::decal().Item(0));
}

// One cell of each type, and cells that spreadsheet tools tend to damage.
TEST(CarSheets, CellsAreReadExactly) {
  Row<Data_CarsTypes::Car> vorlan = Data_Cars::car().vorlan(), skyline = Data_Cars::car().skylineR34();
  EXPECT_EQ(vorlan->manufacturer, Data_Cars::Manufacturers().UNBRANDED());
  EXPECT_EQ(vorlan->tyre, Data_Cars::tyre().tyre08());
  EXPECT_EQ(vorlan->centerOfMass, engine::Vector3(0, -0.22f, -0.75f));
  EXPECT_EQ(skyline->caliperColor, engine::Color::Hex(0xFFB424));
  EXPECT_EQ(skyline->unlockType, eUnlockType::Hero);
  EXPECT_EQ(Data_Cars::car().suv()->unlockType, eUnlockType::NULL_);
  EXPECT_EQ(std::ranges::count(Data_Cars::car().integra()->defaultParts, '\n'), 6);  // a cell of seven lines
  EXPECT_EQ(Data_Cars::car().amga45()->en, "A 45 ");                                 // ends in a blank
  // The Russian name is in English, but differs from the English name "Gangster".
  EXPECT_EQ(Data_Cars::car().tdGangster()->ru, "Armored Car");

  const auto carbonHood = Data_Cars::hood().amg_hood_stockpaint_pattern_carbon();  // names in C++ can't have the # of the id
  EXPECT_EQ(Data_Cars::hood().Item("amg_hood_stock#paint_pattern_carbon"), carbonHood);
  EXPECT_EQ(carbonHood->subCategory, Data_Cars::SubCategory().SubCat_Any());  // the sheet's default for empty cells

  // Spreadsheet tools round such small numbers, or write them with an exponent.
  EXPECT_EQ(Data_Cars::decal().decal_blueSingle_thin_side()->customiseUV.w, 0.00000004932284f);
  EXPECT_EQ(Data_Cars::front().ansx_front_stock()->lightIntensity, 0.17f);
}
