#include "tests/toolkit/framework/Interface.h"
#include "toolkit/lists/PaginationModule.h"
using namespace engine;
using namespace world;

struct Pagination : BareInterface {
  Ref<PaginationModule> dots;
  Pagination() { dots = Templates::Make("widgets/pagination", screens->Canvas()->object)->Get<PaginationModule>(); }

  // Returns one letter per visible dot: * for the current page, . for a small dot, o for the others.
  std::string Dots() {
    Play(.3);
    std::string row;
    for (auto& dot : dots->object->All<PaginationDot>(Scope::Descendants)) {
      const bool isCurrent = dot->rect.parts.graphic->GetColor() == Color{1, 1, 1};
      const bool isSmall = dot->rect.LocalScale().x < 1;
      if (isCurrent) row += '*';
      else row += isSmall ? '.' : 'o';
    }
    return row;
  }
};

TEST_F(Pagination, ShowsADotForEachPage) {
  dots->SetPageCount(5);
  dots->SetPageIndex(4);
  EXPECT_EQ(Dots(), "oooo*");
  dots->SetPageCount(0);
  EXPECT_EQ(Dots(), "");
}

TEST_F(Pagination, SmallDotsStandForHiddenPages) {
  dots->SetPageCount(12);
  EXPECT_EQ(Dots(), "*ooooo.");
  for (int page = 1; page <= 6; ++page) dots->SetPageIndex(page);
  EXPECT_EQ(Dots(), ".oooo*.");
  dots->SetPageIndex(50);
  EXPECT_EQ(Dots(), ".ooooo*") << "the last page";
}
