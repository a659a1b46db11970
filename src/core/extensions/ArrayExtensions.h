#pragma once
#include <algorithm>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>
#include "core/SuperString.h"
#include "engine/core/Random.h"

// Helpers for lists. Those that return a list leave their arguments unchanged.
namespace ArrayExtensions {

// Appends the element unless the list contains it; returns whether it was added.
template <class T> bool TryAdd(std::vector<T>& list, const T& element) {
  if (std::ranges::find(list, element) != list.end()) return false;
  list.push_back(element);
  return true;
}

// Puts the elements into a random order.
template <class T> void Shuffle(std::vector<T>& array, engine::RandomGenerator& random = engine::Random::Shared()) {
  for (int i = int(array.size()) - 1; i > 0; --i) std::swap(array[i], array[random.Range(0, i + 1)]);
}

// ---- not called by the game yet: changes of a list

// Returns a copy with one more element.
template <class T> std::vector<T> Add(std::vector<T> array, T newElement) {
  array.push_back(std::move(newElement));
  return array;
}

// Appends `tail` to the list. Unlike the function above, this changes the list.
template <class T> void Add(std::vector<T>& list, const std::vector<T>& tail) { list.insert(list.end(), tail.begin(), tail.end()); }

// Returns the elements of both lists.
template <class T> std::vector<T> Merge(std::vector<T> array, const std::vector<T>& second) {
  Add(array, second);
  return array;
}

// Returns the second list, or the first if the second is empty. In spite of the name, no elements are replaced.
template <class T> std::vector<T> Replace(const std::vector<T>& array, const std::vector<T>& second) {
  return second.empty() ? array : second;
}

template <class T> std::vector<T> Resize(std::vector<T> array, int length) {
  array.resize(length);
  return array;
}

template <class T> std::vector<T> SubArray(const std::vector<T>& array, int index, int length) {
  if (index < 0 || length < 0 || size_t(index) + length > array.size())
    throw std::out_of_range("can't take " + std::to_string(length) + " elements from index " + std::to_string(index) +
        " of a list of " + std::to_string(array.size()));
  return {array.begin() + index, array.begin() + index + length};
}

template <class T> std::vector<T> RemoveNulls(std::vector<T> array) {
  std::erase_if(array, [](const T& e) { return !e; });
  return array;
}

// Returns a rotated copy: the elements that leave the list at its front are appended. A shift by the list's length or more returns
// it unchanged.
template <class T> std::vector<T> ShiftLeft(std::vector<T> list, int shiftBy) {
  if (shiftBy < 0) throw std::out_of_range("shiftBy is negative: " + std::to_string(shiftBy));
  if (size_t(shiftBy) < list.size()) std::rotate(list.begin(), list.begin() + shiftBy, list.end());
  return list;
}

// Works like ShiftLeft in the other direction.
template <class T> std::vector<T> ShiftRight(std::vector<T> list, int shiftBy) {
  if (shiftBy < 0) throw std::out_of_range("shiftBy is negative: " + std::to_string(shiftBy));
  if (size_t(shiftBy) < list.size()) std::rotate(list.begin(), list.end() - shiftBy, list.end());
  return list;
}

// ---- not called by the game yet: matrices

template <class T> using Matrix = std::vector<std::vector<T>>;  // rows of equal length

// Returns all elements, row after row (rowMajor) or column after column.
template <class T> std::vector<T> MatrixToArray(const Matrix<T>& matrix, bool rowMajor) {
  const size_t rows = matrix.size();
  const size_t columns = rows ? matrix[0].size() : 0;
  std::vector<T> array(rows * columns);
  for (size_t r = 0; r < rows; ++r)
    for (size_t c = 0; c < columns; ++c) array[rowMajor ? r * columns + c : c * rows + r] = matrix[r][c];
  return array;
}

// Splits a list into rows of `cols` elements.
template <class T> Matrix<T> ArrayToMatrix(const std::vector<T>& array, int rows, int cols) {
  if (rows < 0 || cols < 0 || size_t(rows) * size_t(cols) != array.size()) throw std::runtime_error("Row, Col count mismatch");
  Matrix<T> matrix;
  for (int r = 0; r < rows; ++r) matrix.emplace_back(array.begin() + r * cols, array.begin() + (r + 1) * cols);
  return matrix;
}

template <class T> Matrix<T> ArrayToMatrix(const std::vector<T>& array, int rows) {
  if (rows <= 0) throw std::invalid_argument("can't make " + std::to_string(rows) + " rows");
  if (array.size() % rows != 0) throw std::runtime_error("Row count mismatch");
  return ArrayToMatrix(array, rows, int(array.size()) / rows);
}

// ---- not called by the game yet: texts

template <class T> std::string GetElementsSeparatedBy(const std::vector<T>& array, std::string_view separator) {
  std::string joined;
  for (size_t i = 0; i < array.size(); ++i) {
    if (i) joined += separator;
    StringCollider::SuperString::Append(joined, array[i]);
  }
  return joined;
}

}  // namespace ArrayExtensions

// Not called by the game yet: helpers for maps
namespace DictionaryHelpers {
// Adds all entries of `source` to `destination`. Existing keys get the new values.
template <class Map> void CopyTo(Map& destination, const Map& source) {
  for (const auto& [key, value] : source) destination[key] = value;
}
}  // namespace DictionaryHelpers
