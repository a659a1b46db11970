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
// steering, whose feel depends on two oddities. When the window gets shorter, it loses its first slots, so:
//   - A full window 1 2 3 4 5, shortened to 3 slots, contains 3 4 5. The next value replaces the 5, not the 3.
//   - A window 1 2 0 0 0, in which only 1 and 2 were written, loses both. Two of the remaining zeros then count as written.
template <class T> class ExpandingBuffer {
 public:
  explicit ExpandingBuffer(int capacity) {
    if (capacity < 0) throw std::out_of_range("a buffer can't have a negative capacity");
    mList.assign(capacity, T(0));
  }
  int Length() const { return int(mList.size()); }
  void SetLength(int value) {  // shrinking removes entries from the front, whether they were written or not
    if (value < 0) throw std::out_of_range("a buffer can't have a negative length");
    if (value == Length()) return;
    if (value < Length()) mList.erase(mList.begin(), mList.end() - value);
    else mList.resize(value, T(0));
    if (mCursor >= value) mCursor = std::max(value - 1, 0);  // the next Add replaces the newest entry
  }
  T operator[](int index) const { return mList.at(index); }  // oldest first
  void Add(T item) {
    if (mList.empty()) return;
    if (mCursor < Length()) {
      mList[mCursor] = item;
      ++mCursor;
      return;
    }
    std::move(mList.begin() + 1, mList.end(), mList.begin());
    mList.back() = item;
  }
  void Clear() {
    if (mCursor) {
      mList.assign(mList.size(), T(0));
      mCursor = 0;
    }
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
  std::vector<T> mList;
  int mCursor = 0;  // number of entries that count as written, from the front; the next value goes behind them
};

using FloatCircularBuffer = CircularBuffer<float>;
using Vector2CircularBuffer = CircularBuffer<engine::Vector2>;
using Vector3CircularBuffer = CircularBuffer<engine::Vector3>;
using Vector2ExpandingBuffer = ExpandingBuffer<engine::Vector2>;

// ---- not used by the game yet
using FloatExpandingBuffer = ExpandingBuffer<float>;
using Vector3ExpandingBuffer = ExpandingBuffer<engine::Vector3>;

}  // namespace KovraEngine
