/*
 * Exercises OrderedMap and Value through their public functions. The maps must keep insertion
 * order, stable addresses and independent copies; a Value read by ReadJson is indexed, converted
 * and written back by WriteJson. Listed joins keys and values into one string, so that a single
 * comparison checks both order and contents.
 */
#include "engine/core/Value.h"
#include "tests/engine/core/EventLog.h"

using engine::OrderedMap, engine::ReadJson, engine::Value, engine::WriteJson;

ENUM(eGear, Reverse = -1, Neutral, First);

static std::string Listed(const OrderedMap<std::string, int>& map) {
  std::string text;
  for (auto& [key, value] : map) text += key + std::to_string(value);
  return text;
}

TEST(OrderedMap, KeepsTheOrderInWhichKeysWereAdded) {
  OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
  // Assigning to a present key changes its value in place, while a key that was erased and added
  // again goes to the end: b1 a2 c3 becomes b4 a2, then d5, then c6.
  map["b"] = 4;
  EXPECT_TRUE(map.erase("c"));
  EXPECT_FALSE(map.erase("c"));
  map["d"] = 5;
  map["c"] = 6;
  EXPECT_EQ(Listed(map), "b4a2d5c6");
  EXPECT_THROW(map.at("e"), std::out_of_range);
}

TEST(OrderedMap, EntriesKeepTheirAddress) {
  OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}};
  // The reference must survive both the growth by three entries and the removal of the entry
  // before it. The lookup by key then proves that the write through it still reached the map.
  int& a = map["a"];
  for (const char* key : {"c", "d", "e"}) map[key] = 0;
  map.erase("b");
  a = 7;
  EXPECT_EQ(map.at("a"), 7);
}

TEST(OrderedMap, ACopyIsIndependent) {
  OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}};
  const OrderedMap<std::string, int> copy = map;
  map.clear();
  EXPECT_EQ(Listed(copy), "b1a2");
  EXPECT_EQ(copy.at("a"), 2);
}

TEST(Value, JsonSurvivesARoundTrip) {
  // 9007199254740993 is 2^53 + 1, which a double can't hold, so whole numbers must not pass
  // through one. 1.0 has to keep its fraction, and the keys z, a, t show that nothing sorts them.
  const char* text = R"({"z":[1,-2.5,1.0,9007199254740993,1e+300],"a":{"empty":{},"none":null,"on":true},"t":"é\n\"\u0001"})";
  const Value value = ReadJson(text);
  EXPECT_EQ(WriteJson(value), text);
  EXPECT_EQ(ReadJson(WriteJson(value, /*indented=*/true)), value);
  EXPECT_EQ(value["z"][3].AsLong(), 9007199254740993);
  EXPECT_EQ(value["a"]["on"].AsBool(), true);
}

TEST(Value, MissingValuesAndOtherTypesReadAsDefaults) {
  const Value value = ReadJson(R"({"text":"12","big":1e30,"part":-2.7})");
  EXPECT_EQ(value["text"].AsLong(), 0);
  // A number beyond the range is clamped to the limit, and a fraction is cut toward zero: -2.7
  // gives -2, not -3.
  EXPECT_EQ(value["big"].AsLong(), INT64_MAX);
  EXPECT_EQ(value["part"].AsInt(), -2);
  EXPECT_TRUE(value["nobody"]["home"][7].IsNone());
  EXPECT_EQ(Value()["x"].AsText(), "");
  EXPECT_THROW(Value(3).Set("x", 1), std::exception);
}

TEST(Value, WritesFloatsShortlyAndEnumeratorsByName) {
  Value call;
  call.Set("gear", eGear::First);
  call.Set("share", 0.1f);
  // Set returns the stored value rather than a detached copy, so the 3 added here shows up in the
  // list inside call.
  call.Set("list", Value::List{}).Add(3);
  EXPECT_EQ(WriteJson(call), R"({"gear":"First","share":0.1,"list":[3]})");
  EXPECT_EQ(call["gear"].AsEnum(eGear::Neutral), eGear::First);
  EXPECT_EQ(call["share"].AsFloat(), 0.1f);
}

TEST(Value, InvalidJsonReportsThePosition) {
  for (const char* bad : {"", "{\"a\":", "[1,2", "{\"a\":1}x", "[01]", "\"\xff\"", "nul"})
    EXPECT_THROW(ReadJson(bad), std::invalid_argument) << bad;
  // Unclosed brackets are invalid anyway, but a parser that recursed for each of them could
  // exhaust the stack before it noticed.
  EXPECT_THROW(ReadJson(std::string(100000, '[')), std::invalid_argument);
  EXPECT_THAT(ThrownMessage([] { ReadJson("[1,,2]"); }), testing::HasSubstr("at byte 4"));
}
