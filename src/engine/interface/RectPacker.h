#pragma once
#include <optional>
#include <vector>

namespace engine {

// Packs rectangles into a sheet that fills from the top, where y is 0: each is placed as high as it fits.
class RectPacker {
 public:
  struct Position {
    int x;
    int y;
  };
  RectPacker(int width, int height) : width(width), height(height) {}
  std::optional<Position> Add(int w, int h);  // empty if the sheet is full
  int UsedHeight() const { return usedHeight; }
  void Clear() {
    skyline = {{0, 0}};
    usedHeight = 0;
  }

 private:
  struct Step {
    int x, y;  // the free area begins at y, from this x to that of the next step
  };
  int End(size_t step) const { return step + 1 < skyline.size() ? skyline[step + 1].x : width; }
  // Returns the y at which a rectangle fits that begins at step `first`: below all steps that it spans.
  int TopAt(size_t first, int w) const;
  // Fills the sheet from the start of step `first` to `right`, down to `bottom`.
  void Occupy(size_t first, int right, int bottom);

  const int width;
  const int height;
  std::vector<Step> skyline{{0, 0}};  // the lower edge of the area in use, from left to right
  int usedHeight = 0;
};

}  // namespace engine
