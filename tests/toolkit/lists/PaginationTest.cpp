/*
 * Checks a row of page dots by setting a page count and a page index, then reading the dots back
 * as a short string. The string depends on which dots are active and on their colour and scale.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/PaginationModule.h"

using namespace engine;
using namespace world;

namespace {

// A row with room for seven dots.
struct Pagination : BareInterface {
  const Ref<PaginationModule> pagination = Create<PaginationModule>("widgets/pagination");

  // Returns one letter per visible dot: * for the current page, . for a small dot, o for the others.
  std::string Dots() {
    // Colour and scale are read below, so the dots must have finished their animation.
    Play(PaginationDot::AnimationDuration + .1);
    std::string row;
    for (auto& dot : pagination->object->All<PaginationDot>(Scope::Descendants)) {
      const bool isCurrent = dot->rect.parts.graphic->GetColor() == Color{1, 1, 1};
      const bool isSmall = dot->rect.LocalScale().x < 1;
      if (isCurrent) row += '*';
      else row += isSmall ? '.' : 'o';
    }
    return row;
  }
};

}  // namespace

TEST_F(Pagination, ShowsADotForEachPage) {
  pagination->SetPageCount(5);
  pagination->SetPageIndex(4);
  EXPECT_EQ(Dots(), "oooo*");
  pagination->SetPageCount(0);
  EXPECT_EQ(Dots(), "");
}

TEST_F(Pagination, SmallDotsStandForHiddenPages) {
  pagination->SetPageCount(12);
  EXPECT_EQ(Dots(), "*ooooo.");
  // Going page by page moves the row only when needed: it ends up on pages 1 to 7, with page 6 as
  // its sixth dot.
  for (int page = 1; page <= 6; ++page) pagination->SetPageIndex(page);
  EXPECT_EQ(Dots(), ".oooo*.");
  pagination->SetPageIndex(50);
  EXPECT_EQ(Dots(), ".ooooo*") << "the last page";
}

TEST_F(Pagination, MovesItsDotsAsFarAsThePage) {
  pagination->SetPageCount(12);
  // One jump of six pages also moves the row by up to six, but 12 pages and 7 dots let it start at
  // page 5 at the latest. So page 6 is the second dot.
  pagination->SetPageIndex(6);
  EXPECT_EQ(Dots(), ".*ooooo");
}
