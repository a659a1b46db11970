#include <gtest/gtest.h>
#include "engine/window/Window.h"

TEST(Window, ShowsEachFrameAsLongAsTheOthers) {
  const struct {
    int rate, refresh;
    double pictures;  // of the screen in that time; a little less than one: the screen keeps the time
  } cases[]{{60, 60, .98}, {60, 59, .98}, {60, 75, .98}, {60, 120, 2}, {60, 144, 2}, {60, 240, 4}, {30, 60, 2}, {30, 75, 2},
      {60, 30, .98}};
  for (const auto& [rate, refresh, pictures] : cases)
    EXPECT_DOUBLE_EQ(engine::Window::FrameTime(rate, refresh), pictures / refresh) << rate << " at " << refresh;
  EXPECT_DOUBLE_EQ(engine::Window::FrameTime(60, 0), 1 / 60.);
}
