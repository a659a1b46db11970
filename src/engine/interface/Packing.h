#pragma once
#include <optional>
#include <vector>

namespace engine {

// Finds room for rectangles in a sheet that fills from the top: each goes as high up as it fits.
class Packing {
 public:
  struct Place {
    int x, y;
  };
  Packing(int width, int height) : width(width), height(height) {}
  std::optional<Place> Add(int w, int h);  // none: it is full
  int Used() const { return used; }        // its height so far
  void Clear() {
    outline = {{0, 0}};
    used = 0;
  }

 private:
  struct Step {
    int x, y;  // what is free begins at y from this x to the next step's
  };
  int End(size_t step) const { return step + 1 < outline.size() ? outline[step + 1].x : width; }
  void Raise(size_t first, int right, int y);  // from where that step begins
  const int width, height;
  std::vector<Step> outline{{0, 0}};
  int used = 0;
};

}  // namespace engine
