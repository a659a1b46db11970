/*
 * Checks how the text form of a car, such as "Car=suv;Paint=...", turns into a set of part slots
 * and back. Most tests parse a text and compare the result of Serialize or single slots with what
 * is expected. With SafeMode::Off the parser only drops what it can't use, whereas by default it
 * also repairs the car, so the mode decides which parts a test may expect. Other tests cover the
 * strict check by Validate, seeded random looks and operations on single slots. The parts come
 * from the game's own data sheets, so the ids used here have to exist there.
 */
#include <gtest/gtest.h>
#include "engine/core/Log.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/front.h"
#include "game/data/sheets/cars/paint.h"
#include "game/data/sheets/cars/rim.h"
#include "game/data/sheets/cars/wing.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

using namespace KovraEngine::Vehicles;
using Type = DPart::ePartType;
using Flags = VehicleDescriptor::ValidationFlags;

// Written in the order that Serialize uses, car before paint before rim, so that the tests can
// compare it with the output directly.
static const std::string suv = "Car=suv;Paint=paint_gloss_blackdeep;Rim=rimCustomCIVILIANtraffic";

TEST(VehicleDescriptor, SerialisesPartsInAFixedOrder) {
  VehicleDescriptor descriptor;
  EXPECT_EQ(descriptor.Serialize(), "");
  // Set in the reverse of the expected order: rim, paint, car. An output in the order of the calls
  // would therefore fail the next check.
  descriptor.SetPart(Type::Rim, "rimCustomCIVILIANtraffic").SetPart(Type::Paint, "paint_gloss_blackdeep").SetPart(Type::Car, "suv");
  EXPECT_EQ(descriptor.Serialize(), suv);
  // An empty slot and the part "none" are written alike, but aren't equal.
  const VehicleDescriptor withoutWing = descriptor;
  descriptor.SetPart(Type::Wing, "none");
  EXPECT_EQ(descriptor.Serialize(), suv);
  EXPECT_NE(descriptor, withoutWing);
}

// Type names are read regardless of case, but ids aren't: "CAR==suv" sets the car, while "Car=SUV"
// names no part. That is why "Car=suv;Car=civic;Car=SUV" ends as civic: the second entry replaces
// the first, and the third is dropped without emptying the slot.
TEST(VehicleDescriptor, IgnoresSpacesAndUnknownParts) {
  const struct {
    const char* description;
    const char* text;
    std::string meaning;
  } cases[] = {
      {"spaces, doubled signs and letter case", " Rim = rimCustomCIVILIANtraffic ;;\n ; CAR==suv;\tpaint=paint_gloss_blackdeep;",
          suv},
      {"types without a slot", "Car=suv;Tyre=tyre02;Misc=suv;MAX=suv", "Car=suv"},
      {"a number that isn't a type", "Car=suv;12=suv", "Car=suv"},
      {"an unknown type, and none at all", "Car=suv;Wheel=suv;=suv", "Car=suv"},
      {"missing parts", "Car=suv;Paint=;Paint", "Car=suv"},
      {"the last known part counts", "Car=suv;Car=civic;Car=SUV", "Car=civic"},
      {"a type may be a number", "Car=civic;2=civic_front_slim", "Car=civic;Front=civic_front_slim"},
      {"an empty text", "", ""},
      {"only separators", ";;;", ""},
  };
  // SafeMode::Off keeps the parser from adding parts. With repairs, "Car=suv" would come back with
  // more than its car, and the empty results couldn't be told from failures.
  for (const auto& [description, text, meaning] : cases)
    EXPECT_EQ(VehicleDescriptor(text, SafeMode::Off).Serialize(), meaning) << description;
}

TEST(VehicleDescriptor, UnknownPartsAreLogged) {  // unknown types aren't logged
  // Declared before the listener, which refers to it, so that it is also destroyed after it.
  std::vector<std::string> log;
  engine::LogListener listener([&](auto, const std::string& line) { log.push_back(line); });
  VehicleDescriptor("Car=SUV;Wheel=x", SafeMode::Off);
  // Compares the whole log, so a second line, for example about "Wheel=x", would fail the test as
  // well.
  EXPECT_EQ(log, std::vector<std::string>{"[VehicleDescriptor] Part not found: id=SUV, type=Car"});
}

TEST(VehicleDescriptor, InvalidTextsAreRepaired) {
  // Only an empty text stands for no car. Others are repaired: a missing car is replaced by a random one.
  EXPECT_TRUE(VehicleDescriptor("").IsEmpty());
  // A single space is enough to count as a text that isn't empty, so it yields a complete random
  // car instead of none.
  for (const char* text : {" ", "Car=no car;Paint=paint_gloss_blackdeep", "Car=civic;Front=escort_front_sorvane"}) {
    const VehicleDescriptor repaired(text);
    EXPECT_TRUE(repaired.Validate()) << text;
    EXPECT_TRUE(repaired.AllSet({Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Rim, Type::Paint})) << repaired.Serialize();
  }
  // Parts that fit are kept, others are replaced by the car's own. Wings and decals stay as they are.
  const VehicleDescriptor civic("Car=civic;Front=escort_front_sorvane;Hood=civic_hood_slim;Wing=wing-ctr3");
  EXPECT_EQ(civic.Front()->id, "civic_front_express") << "the car's own front";
  EXPECT_EQ(civic.GetPart(Type::Hood)->id, "civic_hood_slim");
  EXPECT_EQ(civic.Wing()->id, "wing-ctr3");
  EXPECT_EQ(civic.GetPart(Type::Decal), nullptr);
  // The text names no front, so the result shows that FindPart also fills in the car's own parts.
  EXPECT_EQ(VehicleDescriptor::FindPart("Car=civic", Type::Front), DPart::GetPart(Type::Front, "civic_front_express"));
}

TEST(VehicleDescriptor, EqualOnesHaveTheSameHash) {
  EXPECT_EQ(std::hash<VehicleDescriptor>()(VehicleDescriptor(suv)), std::hash<VehicleDescriptor>()(VehicleDescriptor(suv)));
}

TEST(VehicleDescriptor, SlotsCanBeSetCopiedAndCleared) {
  VehicleDescriptor descriptor(Data_Cars::car().civic()), other;
  other.SetPart(Type::Paint, "paint_gloss_blackdeep");
  // The source has only a paint. The car has to survive the copy, so empty slots of the source
  // must not clear those of the target.
  descriptor.CopyFrom(other);
  EXPECT_TRUE(descriptor.AllSet({Type::Car, Type::Paint}));
  EXPECT_TRUE(descriptor.AllSet({}));
  EXPECT_FALSE(descriptor.AnySet({Type::Front, Type::Tyre}));
  EXPECT_TRUE(descriptor.Contains(other.Paint()));
  descriptor.SetPart(Type::Paint, Data_Cars::car().suv());
  EXPECT_FALSE(descriptor.IsSet(Type::Paint)) << "a part of another type should empty the slot";
  EXPECT_THROW(descriptor.ClearPart(Type::MAX), std::out_of_range);
}

TEST(VehicleDescriptor, ValidationExplainsErrors) {
  const struct {
    std::string text;
    Flags flags;
    const char* error;
  } cases[] = {
      {"", Flags::None, "Descriptor is null or an empty string;"},
      {"Paint=paint_gloss_blackdeep", Flags::Full, "Missing: Car;"},
      {"Car=civic", Flags::None, ""},
      // "noned" is the id of the empty decal. The paint is missing, too, but the car's own replaces it when the text is read.
      {"Car=civic;Front=civic_front_slim;Decal=noned", Flags::Full, "Missing: Hood;Missing: Side;Missing: Rear;Missing: Rim;"},
      {suv, Flags::MissingRequiredParts, "Missing: Decal;"},  // traffic needs no body parts, but a decal, if only the empty one
      {Data_Cars::car().escort()->GetDefaultSerializedDescriptor(), Flags::Full, ""},
  };
  for (const auto& [text, flags, expectedError] : cases) {
    SCOPED_TRACE(text);
    // Starts with a leftover text, so that a valid descriptor passes only if Validate clears the
    // message.
    std::string error = "old";
    const bool isValid = VehicleDescriptor::Validate(text, error, flags);
    EXPECT_EQ(error, expectedError);
    EXPECT_EQ(isValid, error.empty());
  }
}

TEST(VehicleDescriptor, RandomLooksAreValidAndReproducible) {
  for (int seed = 0; seed < 20; ++seed) {
    engine::Random::Seed(seed);
    const auto look = VehicleDescriptor::Random(Data_Cars::car().civic(), RandomVehicleOptions::ExcludeDecals());
    EXPECT_TRUE(look.Validate());
    EXPECT_FALSE(look.IsSet(Type::Decal));
    // The same seed again, directly before the second call, because the first one has advanced the
    // generator.
    engine::Random::Seed(seed);
    EXPECT_EQ(look, VehicleDescriptor::Random(Data_Cars::car().civic(), RandomVehicleOptions::ExcludeDecals()));
  }
  EXPECT_THROW(VehicleDescriptor::Random(Row<DCar>()), std::invalid_argument);
}

TEST(PartTypeMask, NamesItsTypesInTheirOrder) {
  // The mask is built with the paint first, but the front is printed first: the order of the types
  // counts, not that of the arguments.
  EXPECT_EQ((PartTypeMask{Type::Paint, Type::Front}.ToString()), "PartTypeMask(Front|Paint)");
}
