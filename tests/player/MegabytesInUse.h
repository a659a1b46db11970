#pragma once
#include <malloc.h>

// Returns the memory that the program uses.
inline double MegabytesInUse() {
  const auto all = mallinfo2();
  return double(all.uordblks + all.hblkhd) / 1e6;
}
