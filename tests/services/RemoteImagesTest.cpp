/*
 * Checks that an image's file name comes from the end of its address, without the query.
 */
#include "tests/World.h"
#include "toolkit/assets/RemoteImages.h"

TEST(RemoteImages, AreNamedAfterTheFileInTheirAddress) {
  const auto fileName = &RemoteImageItem::GetFileNameFromUrl;
  EXPECT_EQ(fileName("https://there/pictures/race_01.jpg?size=2"), "race_01.jpg");
  // Names that are missing, begin with a dot or contain a separator, even an encoded one, give "".
  for (const char* invalidAddress :
      {"", "https://there/", "https://there/..", "https://there/.hidden", "https://there/a%2Fb", "https://there/..\\x"})
    EXPECT_EQ(fileName(invalidAddress), "") << invalidAddress;
}
