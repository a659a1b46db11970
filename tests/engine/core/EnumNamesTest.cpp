/*
 * Checks that an enum's names and values are read from its declaration as C++ defines them,
 * including duplicates, expressions and comments.
 */
#include <gtest/gtest.h>
#include "engine/core/EnumNames.h"
using namespace engine;

ENUM(eCarKind, NonPlayer = -1, NULL_ = -1, None = -1, Muscle = 0, Import /* fast */, Truck = 1 << 4, Big = (Truck | 3), Same = Big,
    Next);
using Names = EnumNames<eCarKind>;

TEST(EnumNames, HaveTheValuesThatTheCompilerGivesThem) {
  EXPECT_EQ(Names::Find("Import"), eCarKind(1));
  EXPECT_EQ(Names::Find("Big"), eCarKind(16 | 3));
  // Big is 16 | 3 = 19 and Same repeats it, so the following name gets 20.
  EXPECT_EQ(Names::Find("Next"), eCarKind(20));
  EXPECT_EQ(Names::All().end() - Names::All().begin(), 9);
}

TEST(EnumNames, ReadsAllNamesOfAValueAndWritesTheFirst) {
  EXPECT_EQ(Names::Of(eCarKind::None), "NonPlayer");
  EXPECT_EQ(Names::Of(eCarKind::Same), "Big");
  // Three names have the value -1; each can be read.
  EXPECT_EQ(Names::Find("None"), eCarKind::NonPlayer);
}

TEST(EnumNames, ATrailingUnderscoreIsNoPartOfTheName) { EXPECT_EQ(Names::Find("NULL"), eCarKind::NULL_); }

TEST(EnumNames, UnknownNamesAndValuesAreEmpty) {
  EXPECT_EQ(Names::Of(eCarKind(99)), "");
  EXPECT_FALSE(Names::Find("none"));
}
