/*
 * Compares formatted numbers with expected texts: first single patterns, then whole sentences with
 * numbered places.
 */
#include <gtest/gtest.h>
#include "engine/text/NumberFormat.h"
using namespace engine;

// Halves are rounded away from zero: 2.25 with F1 gives 2.3, where rounding to even would give
// 2.2. A semicolon separates the patterns for positive, negative and zero values, and a result
// that rounds to zero loses its minus sign, as -.2 does.
TEST(NumberFormat, Patterns) {
  struct Case {
    FormatValue value;
    const char* pattern;
    const char* text;
  } cases[] = {{7, "00", "07"}, {7, "00:", "07:"}, {7, ":00", ":07"}, {1.5f, "0.##", "1.5"}, {2, "0.##", "2"}, {2, "0.0#", "2.0"},
      {.15f, "0.0", "0.2"}, {1234567, "#,##0", "1,234,567"}, {999, "###,##0", "999"}, {0, "#,0", "0"}, {1234.5, "n0", "1,235"},
      {1234.5, "n2", "1,234.50"}, {5, "D2", "05"}, {-5, "D2", "-05"}, {2.25, "F1", "2.3"}, {.256, "0.0%", "25.6%"},
      {7, "00\\%", "07%"}, {5, "+0;-0;0", "+5"}, {-5, "+0;-0;0", "-5"}, {0, "+0;-0;0", "0"}, {-.2, "0", "0"}, {12, "0\\m", "12m"},
      {12, "'x'0", "x12"}, {1234, "##,0+;##,0;##,0", "1,234+"}, {9.996, "0.00", "10.00"}, {.5, "#.0", ".5"}, {"text", "0", "text"},
      {1e12, "#,##0", "1,000,000,000,000"}, {1.501, "0.##", "1.5"}};
  for (auto& c : cases) EXPECT_EQ(FormatNumber(c.value, c.pattern), c.text) << c.value.text << " " << c.pattern;
}

TEST(NumberFormat, Places) {
  EXPECT_EQ(Format("{0:00}:{1:00.0} {2} {{0}}", {3, 7.25, "left"}), "03:07.3 left {0}");
  EXPECT_EQ(Format("0-{0:n0}", {1500}), "0-1,500");
  // There is one argument, so place 1 is already out of range; the others are malformed.
  for (const char* wrong : {"{1}", "{0", "{x}", "{}"}) EXPECT_THROW(Format(wrong, {1}), std::invalid_argument) << wrong;
}
