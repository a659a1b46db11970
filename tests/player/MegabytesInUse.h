#pragma once
#include <malloc.h>

// Returns how much memory malloc has handed out and not got back.
inline double MegabytesInUse() {
  const auto heap = mallinfo2();
  const size_t smallBlocks = heap.uordblks, mappedBlocks = heap.hblkhd;  // large blocks are mapped separately
  return double(smallBlocks + mappedBlocks) / 1e6;
}
