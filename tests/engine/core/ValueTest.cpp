#include <gmock/gmock.h>
#include "engine/core/Value.h"

using engine::OrderedMap, engine::ReadJson, engine::Value, engine::WriteJson;

ENUM(eGear, Reverse = -1, Neutral, First);

TEST(OrderedMap, KeepsTheOrderOfItsKeysThroughChanges) {
  OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
  int& a = map["a"];
  map["b"] = 4;
  map["d"] = 5;
  EXPECT_TRUE(map.erase("c"));
  EXPECT_FALSE(map.erase("c"));
  map["c"] = 6;
  a = 7;
  OrderedMap<std::string, int> copy = map;
  map.clear();
  std::string walked;
  for (auto& [key, value] : copy) walked += key + std::to_string(value);
  EXPECT_EQ(walked, "b4a7d5c6");
  EXPECT_EQ(copy.at("c"), 6);
  EXPECT_THROW(copy.at("e"), std::out_of_range);
}

TEST(Value, JsonSurvivesARoundTrip) {
  const char* text = R"({"z":[1,-2.5,1.0,9007199254740993,1e+300],"a":{"empty":{},"none":null,"on":true},"t":"é\n\"\u0001"})";
  const Value value = ReadJson(text);
  EXPECT_EQ(WriteJson(value), text);
  EXPECT_EQ(ReadJson(WriteJson(value, true)), value);
  EXPECT_EQ(value["z"][3].AsLong(), 9007199254740993);
  EXPECT_EQ(value["a"]["on"].AsBool(), true);
}

TEST(Value, MissingValuesAndOtherTypesReadAsDefaults) {
  const Value value = ReadJson(R"({"text":"12","big":1e30,"part":-2.7})");
  EXPECT_EQ(value["text"].AsLong(), 0);
  EXPECT_EQ(value["big"].AsLong(), INT64_MAX);
  EXPECT_EQ(value["part"].AsInt(), -2);
  EXPECT_TRUE(value["nobody"]["home"][7].IsNone());
  EXPECT_EQ(Value()["x"].AsText(), "");
  EXPECT_THROW(Value(3).Set("x", 1), std::exception);
}

TEST(Value, TakesFloatsAndEnumerationsAsTheyAreWritten) {
  Value call;
  call.Set("gear", eGear::First);
  call.Set("share", 0.1f);
  call.Set("list", Value::List{}).Add(3);
  EXPECT_EQ(WriteJson(call), R"({"gear":"First","share":0.1,"list":[3]})");
  EXPECT_EQ(call["gear"].AsEnum(eGear::Neutral), eGear::First);
  EXPECT_EQ(call["share"].AsFloat(), 0.1f);
}

TEST(Value, InvalidJsonReportsThePosition) {
  for (const char* bad : {"", "{\"a\":", "[1,2", "{\"a\":1}x", "[01]", "\"\xff\"", "nul"})
    EXPECT_THROW(ReadJson(bad), std::invalid_argument) << bad;
  EXPECT_THROW(ReadJson(std::string(100000, '[')), std::invalid_argument);
  try {
    ReadJson("[1,,2]");
  } catch (const std::exception& e) {
    EXPECT_THAT(e.what(), testing::HasSubstr("at byte 4"));
  }
}
