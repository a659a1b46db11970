#include "game/profile/server/WireFormat.h"
#include "tests/World.h"

using engine::Value;

TEST(WireFormat, OpensOnlyIntactTextsWithTheirKey) {
  const Value object = Value::Map{{"name", "Zoë"}, {"cash", 5}, {"list", Value::List{1, 2.5}}};
  const std::string sealed = WireFormat::Seal(object, "session-0001");
  EXPECT_EQ(WireFormat::Open(sealed, "session-0001"), object);
  EXPECT_TRUE(WireFormat::Open(sealed, "another key").IsNone());
  EXPECT_TRUE(WireFormat::Open(sealed.substr(0, 32), "session-0001").IsNone()) << "a text that was cut off is opened";
  EXPECT_THROW(WireFormat::Open("<html>", "session-0001"), std::invalid_argument);
}
