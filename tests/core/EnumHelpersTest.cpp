/*
 * Checks that enumeration values are found by name, and that unknown names or values fall back to
 * the given default.
 */
#include <gtest/gtest.h>
#include "core/extensions/EnumHelpers.h"

ENUM(eLetter, A, B, None = -1)

TEST(EnumHelpers, NamesAreReadInEitherCase) { EXPECT_EQ(EnumHelpers::ToEnum("b", eLetter::None), eLetter::B); }

TEST(EnumHelpers, UnknownNamesGiveTheDefault) {
  // The underscore at the end leaves an empty third name, which becomes the default.
  EXPECT_EQ(EnumHelpers::ToEnumArray("A_B_", eLetter::None), (std::vector{eLetter::A, eLetter::B, eLetter::None}));
  EXPECT_EQ(EnumHelpers::ToEnumArray("", eLetter::A), std::vector{eLetter::A});
}

TEST(EnumHelpers, UnknownValuesHaveTheNameOfTheDefault) {
  constexpr eLetter unknown{7};
  EXPECT_EQ(EnumHelpers::GetName(unknown, eLetter::B), "B");
}
