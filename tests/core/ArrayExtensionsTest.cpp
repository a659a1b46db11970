/*
 * Checks rotation, reshaping and joining on short integer lists, comparing whole results so that a
 * lost or misplaced element fails.
 */
#include <gtest/gtest.h>
#include "core/extensions/ArrayExtensions.h"

TEST(ArrayExtensions, ShiftRotatesAList) {
  const std::vector list{1, 2, 3, 4};
  EXPECT_EQ(ArrayExtensions::ShiftLeft(list, 1), (std::vector{2, 3, 4, 1}));
  EXPECT_EQ(ArrayExtensions::ShiftRight(list, 1), (std::vector{4, 1, 2, 3}));
  // Four steps in a list of four bring each element back to its place.
  EXPECT_EQ(ArrayExtensions::ShiftRight(list, 4), list);
}

TEST(ArrayExtensions, ListBecomesAMatrixAndBack) {
  const ArrayExtensions::Matrix<int> matrix{
      {1, 2, 3},
      {4, 5, 6},
  };
  EXPECT_EQ(ArrayExtensions::ArrayToMatrix(std::vector{1, 2, 3, 4, 5, 6}, /*rows=*/2), matrix);
  // Reads down the columns: 1 and 4, then 2 and 5, then 3 and 6.
  EXPECT_EQ(ArrayExtensions::MatrixToArray(matrix, /*rowMajor=*/false), (std::vector{1, 4, 2, 5, 3, 6}));
}

TEST(ArrayExtensions, AMatrixNeedsFullRows) {
  const std::vector tooShort{1, 2, 3, 4, 5};
  EXPECT_THROW(ArrayExtensions::ArrayToMatrix(tooShort, /*rows=*/2), std::runtime_error);
}

TEST(ArrayExtensions, ElementsAreJoined) {
  EXPECT_EQ(ArrayExtensions::GetElementsSeparatedBy(std::vector{1, 2, 3}, ", "), "1, 2, 3");
}
