#pragma once
#include <optional>
#include <vector>

namespace engine {

// Packs rectangles into a sheet that fills from the top: each is placed as high as it fits.
class Packing {
 public:
  struct Place {
    int x, y;
  };
  Packing(int width, int height) : width(width), height(height) {}
  std::optional<Place> Add(int w, int h);  // empty if the sheet is full
  int Used() const { return used; }        // height used so far
  void Clear() {
    outline = {{0, 0}};
    used = 0;
  }

 private:
  struct Step {
    int x, y;  // the free area begins at y, from this x to that of the next step
  };
  int End(size_t step) const { return step + 1 < outline.size() ? outline[step + 1].x : width; }
  void Raise(size_t first, int right, int y);  // fills from the start of step `first` to `right`, down to y
  const int width, height;
  std::vector<Step> outline{{0, 0}};
  int used = 0;
};

}  // namespace engine
