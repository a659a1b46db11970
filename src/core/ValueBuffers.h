#pragma once
#include <algorithm>
#include <stdexcept>
#include <utility>
#include <vector>
#include "engine/core/Maths.h"

// Buffers of the latest values of a quantity, to smooth frame times, input and speeds.
namespace KovraEngine {

// A ring buffer of fixed length, initially filled with 0. Sums and averages include all slots, even those that were never written.
template <class T> class CircularBuffer {
 public:
  explicit CircularBuffer(int capacity) {
    if (capacity < 1) throw std::out_of_range("a buffer needs at least one slot");
    mValues.assign(capacity, T(0));
  }
  int Capacity() const { return int(mValues.size()); }
  T operator[](int index) const { return mValues.at(index); }  // index: number of the slot, which doesn't depend on the value's age
  void Add(T value) {
    mValues[mCursor] = value;
    mCursor = (mCursor + 1) % Capacity();
  }
  void Clear() {
    mValues.assign(mValues.size(), T(0));
    mCursor = 0;
  }
  T Sum() const {
    T sum(0);
    for (T value : mValues) sum += value;
    return sum;
  }
  T Average() const { return Sum() / float(Capacity()); }
  auto begin() const { return mValues.begin(); }
  auto end() const { return mValues.end(); }

  // ---- not called by the game yet
  void ResetCursor() { mCursor = 0; }  // keeps the values

 private:
  std::vector<T> mValues;
  int mCursor = 0;  // slot that the next Add writes
};

// A sliding window of adjustable length: values are appended until it is full, then each new one removes the oldest. It smooths
// steering. Shortening the window has two odd effects. They have to stay, since they affect how cars handle:
//   - A full window 1 2 3 4 5, shortened to 3 slots, contains 3 4 5. The next value replaces the 5, not the 3.
//   - A window 1 2 0 0 0, in which only 1 and 2 were written, loses both. Two of the remaining zeros then count as written.
template <class T> class ExpandingBuffer {
 public:
  explicit ExpandingBuffer(int length) { SetLength(length); }
  int Length() const { return int(mList.size()); }
  void SetLength(int value) {
    if (value < 0) throw std::out_of_range("a buffer can't have a negative length");
    if (value > Length()) mList.resize(value, T(0));
    else if (value < Length()) Shorten(value);
  }
  T operator[](int index) const { return mList.at(index); }  // oldest first
  void Add(T item) {
    if (mList.empty()) return;
    const bool isFull = mCursor == Length();
    if (isFull) {
      std::move(mList.begin() + 1, mList.end(), mList.begin());
      mList.back() = item;
    } else {
      mList[mCursor] = item;
      ++mCursor;
    }
  }
  void Clear() {
    if (mCursor == 0) return;
    mList.assign(mList.size(), T(0));
    mCursor = 0;
  }
  T Sum() const {  // sum of the values written so far
    T sum(0);
    for (int i = 0; i < mCursor; ++i) sum += mList[i];
    return sum;
  }
  T Average() const { return mList.empty() ? T(0) : Sum() / float(Length()); }  // divides by the whole length
  auto begin() const { return mList.begin(); }
  auto end() const { return mList.end(); }

 private:
  void Shorten(int length) {
    mList.erase(mList.begin(), mList.end() - length);
    const int lastSlot = std::max(length - 1, 0);
    mCursor = std::min(mCursor, lastSlot);  // leaves a slot for the next value
  }

  std::vector<T> mList;
  int mCursor = 0;  // number of slots that count as written, from the front; the next value goes into the slot after them
};

using FloatCircularBuffer = CircularBuffer<float>;
using Vector2CircularBuffer = CircularBuffer<engine::Vector2>;
using Vector3CircularBuffer = CircularBuffer<engine::Vector3>;
using Vector2ExpandingBuffer = ExpandingBuffer<engine::Vector2>;

// ---- not used by the game yet
using FloatExpandingBuffer = ExpandingBuffer<float>;
using Vector3ExpandingBuffer = ExpandingBuffer<engine::Vector3>;

}  // namespace KovraEngine
