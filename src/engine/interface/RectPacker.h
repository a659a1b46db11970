#pragma once
#include <optional>
#include <vector>

namespace engine {

// Packs rectangles into a sheet that fills from the top, where y is 0: each is placed as high as it fits.
class RectPacker {
 public:
  struct Position {  // upper left corner
    int x;
    int y;
  };
  RectPacker(int sheetWidth, int sheetHeight) : sheetWidth(sheetWidth), sheetHeight(sheetHeight) {}
  std::optional<Position> Add(int width, int height);  // empty if there is no room
  int UsedHeight() const { return usedHeight; }
  void Clear() {
    skyline = {{0, 0}};
    usedHeight = 0;
  }

 private:
  // The skyline is the lower edge of the area in use. It consists of horizontal steps, from left to right.
  struct Step {
    int left;  // the step reaches to the left end of the next one
    int y;     // the sheet is free below
  };
  int RightOf(size_t step) const { return step + 1 < skyline.size() ? skyline[step + 1].left : sheetWidth; }
  // Returns the y at which a rectangle fits that begins at the left end of a step: it has to lie below all steps that it spans.
  int TopAt(size_t firstStep, int width) const;
  // Lowers the skyline to `bottom`, from the left end of a step to `right`.
  void Occupy(size_t firstStep, int right, int bottom);

  const int sheetWidth;
  const int sheetHeight;
  std::vector<Step> skyline{{0, 0}};
  int usedHeight = 0;
};

}  // namespace engine
