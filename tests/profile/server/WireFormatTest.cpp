#include "game/profile/server/WireFormat.h"
#include "tests/World.h"

using engine::Value;

TEST(WireFormat, KeepsEachKindOfValue) {
  const Value object = Value::Map{{"name", "Zoë"}, {"cash", 5}, {"list", Value::List{1, 2.5}}};
  EXPECT_EQ(WireFormat::Open(WireFormat::Seal(object, "a key"), "a key"), object);
}

TEST(WireFormat, RejectsOtherKeysAndDamagedTexts) {
  const std::string sealed = WireFormat::Seal(Value::Map{{"name", "Zoë"}, {"cash", 5}}, "a key");
  EXPECT_TRUE(WireFormat::Open(sealed, "another key").IsNone());
  const std::string beginning = sealed.substr(0, 32);  // still valid Base64, since the length is a multiple of 4
  EXPECT_TRUE(WireFormat::Open(beginning, "a key").IsNone());
  EXPECT_THROW(WireFormat::Open("<html>", "a key"), std::invalid_argument) << "isn't even Base64";
}
