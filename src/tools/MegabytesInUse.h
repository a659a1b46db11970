#pragma once
#include <malloc.h>

// Returns how much memory the program has allocated and not freed yet.
inline double MegabytesInUse() {
  const auto heap = mallinfo2();
  const size_t smallBlocks = heap.uordblks;
  const size_t largeBlocks = heap.hblkhd;  // blocks that malloc allocates with mmap
  return double(smallBlocks + largeBlocks) / 1e6;
}
