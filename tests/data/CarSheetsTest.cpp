/*
 * Checks what is read from the car sheets: which parts fit which car, the order of rows, and
 * single cells of several types. The tests compare the sheets with known values, so a change of
 * the data can make them fail without a change of code.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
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

// ---- parts

static int CountFittingParts(const char* carId, Rows<DPart> parts) {
  // Each part is asked whether it fits the car, since the lists belong to the parts and not to the
  // car.
  const Row<DCar> car = Data_Cars::car().Item(carId);
  return int(std::ranges::count_if(parts.List(), [&](Row<DPart> part) { return part->IsAllowedForCar(car); }));
}

// The columns filterWhite and filterBlack say which cars a part fits.
TEST(CarSheets, ListsSayWhichPartsFitACar) {
  const Rows<DPart> wings = Data_Cars::wing().As<DPart>();
  const Rows<DPart> paints = Data_Cars::paint().As<DPart>();
  const Rows<DPart> decals = Data_Cars::decal().As<DPart>();
  const Rows<DPart> rims = Data_Cars::rim().As<DPart>();
  EXPECT_EQ(CountFittingParts("vorlan", wings), 0);
  EXPECT_EQ(CountFittingParts("brzsti", wings), 1);
  EXPECT_EQ(CountFittingParts("suv", wings), 1);
  EXPECT_EQ(CountFittingParts("flipcar", paints), 1);
  EXPECT_EQ(CountFittingParts("flipcar", decals), 0);

  // A range instead of an exact count: with more than one part but not all, the lists must have
  // let some through and kept others out.
  const auto areSomeOf = [](Rows<DPart> parts) { return testing::AllOf(testing::Gt(1), testing::Lt(parts.Length())); };
  EXPECT_THAT(CountFittingParts("nissan240sx", wings), areSomeOf(wings));
  EXPECT_THAT(CountFittingParts("suv", paints), areSomeOf(paints));
  EXPECT_THAT(CountFittingParts("challenger1970", rims), areSomeOf(rims));
}

TEST(CarSheets, EmptyPartsComeFirst) {
  // Row 0 is therefore not a real part, and code that wants a real wing has to start at row 1.
  EXPECT_EQ(Data_Cars::wing().Item(0), Data_Cars::wing().none());
  EXPECT_EQ(Data_Cars::decal().Item(0), Data_Cars::decal().noned());
}

// The game finds the rows of these sheets by the value of an enumerator.
TEST(CarSheets, OrderFollowsTheEnumerations) {
  // Row i must have the name of enumerator i as its id. A row or an enumerator inserted in the
  // middle would shift all later ones.
  for (int i = 0; i < int(DPart::ePartType::MAX); ++i)
    EXPECT_EQ(Data_Cars::PartTypes().Item(i)->id, engine::EnumNames<DPart::ePartType>::Of(DPart::ePartType(i)));
  for (int i = 0; i < int(eCarType::MAX); ++i)
    EXPECT_EQ(Data_Cars::CarTypes().Item(i)->id, engine::EnumNames<eCarType>::Of(eCarType(i)));
  // This loop includes Tier5 and ends there; enumerators after it aren't compared.
  for (int i = 0; i <= int(eCarTier::Tier5); ++i)
    EXPECT_EQ(Data_Cars::CarTiers().Item(i)->id, engine::EnumNames<eCarTier>::Of(eCarTier(i)));
}

// ---- cells

TEST(CarSheets, CellsOfEachTypeAreRead) {
  // Between them, the two cars cover references to other sheets, a vector, a colour and an
  // enumerator.
  const Row<Data_CarsTypes::Car> vorlan = Data_Cars::car().vorlan();
  EXPECT_EQ(vorlan->manufacturer, Data_Cars::Manufacturers().UNBRANDED());
  EXPECT_EQ(vorlan->tyre, Data_Cars::tyre().tyre08());
  EXPECT_EQ(vorlan->centerOfMass, engine::Vector3(0, -0.22f, -0.75f));

  const Row<Data_CarsTypes::Car> skyline = Data_Cars::car().skylineR34();
  EXPECT_EQ(skyline->caliperColor, engine::Color::Hex(0xFFB424));
  EXPECT_EQ(skyline->unlockType, eUnlockType::Hero);
}

// Code that switches over unlockType has to expect NULL_ as well as the real types.
TEST(CarSheets, EmptyCellsOfEnumerationsAreNull) { EXPECT_EQ(Data_Cars::car().suv()->unlockType, eUnlockType::NULL_); }

// The sheet has a line "=subCategory" in place of a cell in each row.
TEST(CarSheets, AllRowsCanShareACell) {
  for (const Row<DPart> hood : Data_Cars::hood()) EXPECT_EQ(hood->subCategory, Data_Cars::SubCategory().SubCat_Any()) << hood->id;
}

// The # in the id becomes _ in the name of the accessor, so that name can't be used as the id.
TEST(CarSheets, IdsKeepCharactersThatTheirAccessorsCannotHave) {
  EXPECT_EQ(Data_Cars::hood().amg_hood_stockpaint_pattern_carbon()->id, "amg_hood_stock#paint_pattern_carbon");
}

// Spreadsheet programs would remove the space at the end of a text, and round very small numbers.
TEST(CarSheets, CellsAreReadExactly) {
  EXPECT_EQ(Data_Cars::car().amga45()->en, "A 45 ");
  // EXPECT_EQ rather than EXPECT_FLOAT_EQ: the cell must give exactly the float of this literal.
  EXPECT_EQ(Data_Cars::decal().decal_blueSingle_thin_side()->customiseUV.w, 0.00000004932284f);
  EXPECT_EQ(Data_Cars::front().ansx_front_stock()->lightIntensity, 0.17f);
  const std::string sevenLines = Data_Cars::car().integra()->defaultParts;
  // Seven lines have six breaks between them; another break at the end would make it 7.
  EXPECT_EQ(std::ranges::count(sevenLines, '\n'), 6);
}

// The two columns hold different words, so a mix-up of columns fails here as well as one of rows.
TEST(CarSheets, TranslationsBelongToTheirRow) {
  EXPECT_EQ(Data_Cars::car().tdGangster()->en, "Gangster");
  EXPECT_EQ(Data_Cars::car().tdGangster()->ru, "Armored Car");
}
