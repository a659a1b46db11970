#include <gtest/gtest.h>
#include <stdexcept>
#include "server/Tables.h"

using server::Table;

// Otherwise a misspelt column would read as 0, which can be a price.
TEST(ServerTables, UnknownColumnsAreErrors) {
  const Table& packs = Table::Of("common/CashPacks");
  for (const Table::Row& row : {packs.First(), packs.Find("no such pack")}) {
    EXPECT_NO_THROW(row.Number("goldCost"));
    try {
      row.Number("goldCots");
      ADD_FAILURE() << "no error";
    } catch (const std::logic_error& e) {
      EXPECT_STREQ(e.what(), "the sheet common/CashPacks has no column goldCots");
    }
  }
}
