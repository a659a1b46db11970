/*
 * Runs the core helpers through short scenarios, from seeded random numbers and text conversion to
 * buffers, scene trees, nearest-point search and splines. Random draws share one generator state,
 * so tests that need repeatable numbers set a seed first. Scene tests create objects, add a
 * component where needed and place the objects through their Transform.
 */
#include <gtest/gtest.h>
#include "core/DzMath.h"
#include "core/DzTools.h"
#include "core/KDTree.h"
#include "core/ScopedRandomSeed.h"
#include "core/ValueBuffers.h"
#include "core/extensions/ArrayExtensions.h"
#include "core/extensions/CoreExtensions.h"
#include "core/extensions/EnumHelpers.h"
#include "core/extensions/SceneExtensions.h"
#include "core/extensions/TextExtensions.h"
#include "core/splines/SplineTraveller.h"
using namespace engine;

TEST(DzTools, TheSamePieceHasTheSameSeed) {
  const int seed = DzTools::SetPieceSeed(123, 4);
  // Changes the generator's state in between, on which the seed of a piece mustn't depend.
  RandomNorv::Value();
  EXPECT_EQ(DzTools::SetPieceSeed(123, 4), seed);
  EXPECT_NE(DzTools::SetPieceSeed(123, 5), seed);
  EXPECT_NE(DzTools::SetPieceSeed(124, 4), seed);
}

TEST(RandomNorv, GivesOtherNumbersAtEachLaunch) {
  // A set keeps equal numbers once, so a size of 4 proves that no launch repeated another.
  std::set<int> drawn;
  for (int64_t launch = 0; launch < 4; ++launch) {
    // Each round starts an hour later than the one before, and this is what makes the seeds
    // differ.
    Clock::SetUtcTicks(Clock::UnixEpoch + launch * 3600 * Clock::TicksPerSecond);
    RandomNorv::SeedForLaunch();
    drawn.insert(RandomNorv::RangeWithNewSeed(0, 1'000'000'000));
    Reset();
  }
  EXPECT_EQ(drawn.size(), 4u);
}

TEST(RandomNorv, ContinuesAfterSeededDrawsAsBefore) {
  RandomNorv::InitState(5);
  const float next = RandomNorv::Value();
  RandomNorv::InitState(5);
  {
    // The seed 7 holds until the end of this block. Afterwards the generator has to go on where
    // seed 5 had left it, so the next draw is the one stored in `next`.
    const ScopedRandomSeed scopedSeed(7);
    EXPECT_NE(RandomNorv::Value(), next);
  }
  EXPECT_EQ(RandomNorv::Value(), next);
}

TEST(DzTools, ChoosesByASeededList) {
  LogListener quiet([](LogLevel, const std::string&) {});
  std::vector<float> seeds{.5f, 1.5f};
  const std::vector<int> list{10, 11, 12, 13};
  EXPECT_EQ(DzTools::getRandomElementFromList(list, &seeds), 11);
  EXPECT_EQ(DzTools::getRandomElementFromList(list, &seeds), 13);
  // After two draws with two seeds, the list is in its first order again.
  EXPECT_EQ(seeds, (std::vector<float>{.5f, 1.5f}));
  EXPECT_THROW(DzTools::getRandomElementFromList(std::vector<int>()), std::out_of_range);
}

TEST(Texts, AreConverted) {
  EXPECT_EQ(DzTools::buildFullTimeCodeFromSeconds(61.9f), "01:01");
  // 7000 s are 116 minutes and 40 seconds. The minutes stop at 99 while the seconds stay.
  EXPECT_EQ(DzTools::buildFullTimeCodeFromSeconds(7000), "99:40");
  EXPECT_EQ(DzTools::ToUpperFromCamelCase("carSpeedMax"), "CAR SPEED MAX");
  EXPECT_EQ(DzTools::ToCapitalCase("hello big ёж"), "Hello Big Ёж");
  // The digit doesn't use up the capital at the beginning of a sentence, so the word after it
  // still gets one.
  EXPECT_EQ(DzTools::ToSentenceCase("one. 2 two"), "One. 2 Two");
  using namespace Norv::Extensions;
  EXPECT_EQ(ToCamelCase("my  var name"), "myVarName");
  // A leading space doesn't turn the first word into a second one, which would begin with a
  // capital.
  EXPECT_EQ(ToCamelCase(" my var"), "myVar");
  EXPECT_EQ(ToCamelCase("   "), "");
  EXPECT_EQ(ToPascalCase("my var"), "MyVar");
  // The text put in for {0} is itself a placeholder and is replaced in turn, so both places show
  // 2.
  EXPECT_EQ(FormatVariables("{0}+{1}", "{1}", 2), "2+2");
  // Counts characters and not bytes: in UTF-8, these two letters take four bytes.
  EXPECT_EQ(StringCollider::SuperString::Truncate("ёжик", 2), "ёж");
  EXPECT_EQ(StringCollider::SuperString::Format(1, " of ", 2.5f), "1 of 2.5");
  EXPECT_EQ(StringCollider::SuperString::RandomString(700).find_first_not_of(
                "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"),
      std::string::npos);
  EXPECT_EQ(
      NorvUtils::FormatJson(R"({"a":"1,2","b":[2,3]})"), "{\n    \"a\":\"1,2\",\n    \"b\":[\n        2,\n        3\n    ]\n}");
  // The escaped quote doesn't end the string, so the brace and the comma after it remain text and
  // cause no line break.
  EXPECT_EQ(NorvUtils::FormatJson(R"(["\"},",1])"), "[\n    \"\\\"},\",\n    1\n]");
  EXPECT_THROW(NorvUtils::FormatJson("}"), std::invalid_argument);
}

TEST(Texts, MatchWildcards) {
  struct Case {
    const char* pattern;
    const char* text;
    bool matches;
  };
  // A question mark stands for exactly one character, even one of two bytes such as ё, and a dot
  // only for itself. The whole text has to match: "*a*b" fails on "xaxbx" because of the x after
  // the b.
  for (Case c :
      {Case{"front_*", "FRONT_a", true}, {"front_*", "front_", true}, {"front_*", "a_front_", false}, {"a?c", "aёc", true},
          {"a?c", "ac", false}, {"a.c", "abc", false}, {"*a*b*", "xxaxxbxx", true}, {"*a*b", "xaxbx", false}, {"", "", true}})
    EXPECT_EQ(Wildcard(c.pattern, true).IsMatch(c.text), c.matches) << c.pattern << ' ' << c.text;
}

TEST(Colors, FromTextAndHue) {
  using namespace Norv::Extensions;
  EXPECT_EQ(ToHex24Bit({1, .5f, 0}), "FF7F00");
  EXPECT_EQ(HexToColor("ff7f00"), (Color{1, 127 / 255.f, 0}));
  EXPECT_THROW(HexToColor("#ff7f00"), std::invalid_argument);
  EXPECT_EQ(HsbToColor(1 / 3.f, 1, 1), (Color{0, 1, 0}));
  EXPECT_EQ(HsbToColor(1.5f, 1, 1), (Color{0, 0, 0}));
  EXPECT_EQ(GetColorTemperature(2), Color::Hex(0xEE1C25));
}

TEST(Dates, DistinguishTicksFromSeconds) {
  constexpr int64_t epoch = DateTimeHelpers::Epoch, edge = 10'000'000'000'000;
  // The second argument takes off one second, which is 10,000,000 ticks.
  EXPECT_EQ(DateTimeHelpers::UnixTimeToTicks(0, true), epoch - 10'000'000);
  EXPECT_EQ(DateTimeHelpers::UnixTimeToTicks(edge + 1), edge + 1);
  EXPECT_EQ(DateTimeHelpers::TicksToUnixTime(epoch - 15'000'000), -1);
  EXPECT_EQ(DateTimeHelpers::TicksToUnixTime(edge - 1), edge - 1);
  using namespace CoreExtensions;
  EXPECT_TRUE(IsOnSameDayAs(*ToHumanTime("86400000"), 2, 1, 1970));
  EXPECT_FALSE(ToHumanTime("abc"));
  EXPECT_FALSE(ToHumanTime("9999999999999999"));
  // The 999 ms beyond the full second must survive the way through a date.
  EXPECT_EQ(ToUnixTime(ToHumanTime(int64_t(1999))), 1999);
}

ENUM(eLetter, A, B, None = -1)
TEST(Enumerations, ByNameOrDefault) {
  EXPECT_EQ(EnumHelpers::ToEnum("b", eLetter::None), eLetter::B);
  EXPECT_EQ(EnumHelpers::ToEnumArray("A_B_", eLetter::None), (std::vector{eLetter::A, eLetter::B, eLetter::None}));
  EXPECT_EQ(EnumHelpers::ToEnumArray("", eLetter::A), std::vector{eLetter::A});
  EXPECT_EQ(EnumHelpers::GetName(eLetter(7), eLetter::B), "B");
}

TEST(Lists, AreRotatedAndReshaped) {
  using namespace ArrayExtensions;
  const std::vector list{1, 2, 3, 4};
  EXPECT_EQ(ShiftLeft(list, 1), (std::vector{2, 3, 4, 1}));
  EXPECT_EQ(ShiftRight(list, 1), (std::vector{4, 1, 2, 3}));
  EXPECT_EQ(ShiftRight(list, 4), list);
  const std::vector six{1, 2, 3, 4, 5, 6};
  EXPECT_EQ(MatrixToArray(ArrayToMatrix(six, 2), false), (std::vector{1, 4, 2, 5, 3, 6}));
  EXPECT_THROW(ArrayToMatrix(std::vector{1, 2, 3, 4, 5}, 2), std::runtime_error);
  EXPECT_EQ(GetElementsSeparatedBy(six, ", "), "1, 2, 3, 4, 5, 6");
}

TEST(ValueBuffers, SlideOverTheLatestValues) {
  KovraEngine::FloatCircularBuffer ring(10);
  // 11 and 12 overwrite 1 and 2 in the first two slots. An index therefore means a slot and not an
  // age: slot 0 holds 11, and slot 2 the oldest value, 3. The sum of 3 to 12 is 75.
  for (int i = 1; i <= 12; ++i) ring.Add(float(i));
  EXPECT_EQ(ring[0], 11);
  EXPECT_EQ(ring[2], 3);
  EXPECT_EQ(ring.Sum(), 75);
  KovraEngine::FloatExpandingBuffer window(20);
  for (int i = 1; i <= 20; ++i) window.Add(float(i));
  window.SetLength(10);  // 11 to 20; the last value is ignored until the next one is added
  // The sum of 11 to 19, without 20.
  EXPECT_EQ(window.Sum(), 135);
  window.Add(100);
  EXPECT_EQ(window[9], 100);
  EXPECT_EQ(window.Sum(), 235);
}

TEST(Scene, IsTraversedLastChildFirst) {
  auto root = SceneObject::Create("root"), a = SceneObject::Create("A", root);
  // The returned references can be dropped, since the objects remain reachable through their
  // parent.
  SceneObject::Create("B", root);
  SceneObject::Create("C", root);
  SceneObject::Create("A1", a);
  std::string seen;
  SceneObjectExtensions::Traverse(root, [&](Ref<SceneObject> o) { seen += o->name + " "; });
  // A parent comes before its children, and a child's whole branch before the next sibling.
  EXPECT_EQ(seen, "root C B A A1 ");
  seen = "";
  SceneObjectExtensions::TraverseWhere(root, [&](Ref<SceneObject> o) {
    seen += o->name + " ";
    // False skips the children only: A itself is still visited, but A1 isn't.
    return o->name != "A";
  });
  EXPECT_EQ(seen, "root C B A ");
  seen = "";
  SceneObjectExtensions::TraverseUntil(root, [&](Ref<SceneObject> o) {
    seen += o->name + " ";
    // False ends the whole traversal here, so A is never reached after B.
    return o->name != "B";
  });
  EXPECT_EQ(seen, "root C B ");
  a->Transform()->SetLocalPosition({1, 2, 3});
  {
    // Sets the local position to zero and puts the old one back at the end of the block.
    TransformResetScope scope(a->Transform());
    EXPECT_EQ(a->Transform()->LocalPosition(), Vector3Zero);
  }
  EXPECT_EQ(a->Transform()->LocalPosition(), Vector3(1, 2, 3));
}

// Needs no members, since the search uses the position of the object it is attached to.
struct Point : Component {};
TEST(KDTree, FindsTheNearest) {
  KDTree<Point> tree(false);
  std::vector<Ref<Point>> points;
  for (Vector3 at : {Vector3(0, 0, 0), Vector3(1, 0, 0), Vector3(-1, 0, 0), Vector3(1, 1, 0)}) {
    points.push_back(SceneObject::Create("point")->Add<Point>());
    points.back()->object->Transform()->SetPosition(at);
  }
  tree.AddAll(points);
  EXPECT_EQ(tree.FindClosest({.9f, .9f, 0}), points[3]);
  EXPECT_FLOAT_EQ(tree.AverageSearchLength, .04f);
  // The result isn't sorted by distance: the closest point comes last, as it was added last.
  EXPECT_EQ(tree.FindClose({.9f, .9f, 0}), points);
  points[3]->object->Transform()->SetPosition({50, 0, 0});
  // Brings the tree up to date after a point has moved. With that point far away, (1, 0, 0) is the
  // nearest at a squared distance of .01 + .81 = .82.
  tree.UpdatePositions();
  EXPECT_EQ(tree.FindClosest({.9f, .9f, 0}), points[1]);
  tree.RemoveAt(1);
  EXPECT_EQ(tree.FindClosest({.9f, .9f, 0}), points[0]);
  RandomNorv::InitState(5);  // compares with a search through all points
  // With true, the tree ignores height, so the search to compare with measures x and z only.
  KDTree<Point> many(true);
  std::vector<Ref<Point>> all;
  for (int i = 0; i < 200; ++i) {
    all.push_back(SceneObject::Create("point")->Add<Point>());
    all.back()->object->Transform()->SetPosition({RandomNorv::Value(), RandomNorv::Value(), RandomNorv::Value()});
  }
  many.AddAll(all);
  for (int i = 0; i < 50; ++i) {
    // The height is 0 while the points lie at random heights, so a tree that counted y would soon
    // give another result.
    const Vector3 from(RandomNorv::Value(), 0, RandomNorv::Value());
    auto far = [&](Ref<Point> p) {
      Vector3 d = p->object->Transform()->Position() - from;
      return d.x * d.x + d.z * d.z;
    };
    ASSERT_EQ(many.FindClosest(from), *std::ranges::min_element(all, {}, far));
  }
}

using namespace Norv::Splines;
TEST(Splines, KeepTheirHandlesInLine) {
  auto spline = SceneObject::Create("spline")->Add<BezierSpline>();
  EXPECT_EQ(spline->GetLocalPoint(.5f), Vector3(1.5f, 0, 0));
  // A position beyond 1 is held at the end of the spline.
  EXPECT_EQ(spline->GetLocalPoint(2), Vector3(3, 0, 0));
  spline->AddCurve();
  // With two curves, the middle of the range is their joint, control point 3.
  EXPECT_EQ(spline->GetLocalPoint(.5f), spline->GetControlPoint(3));
  spline->SetControlPointMode(3, BezierControlPointMode::Mirrored);
  spline->SetControlPoint(2, {2, 1, 0});
  // Mirrored handles lie opposite each other around the joint at (3, 0, 0): 2 · 3 - 2 = 4 and 0 -
  // 1 = -1.
  EXPECT_EQ(spline->GetControlPoint(4), Vector3(4, -1, 0));
  spline->SetControlPoint(3, {3, 5, 0});
  // Moving a joint takes its handles along: it went up by 5, and so did the handle, from 1 to 6.
  EXPECT_EQ(spline->GetControlPoint(2), Vector3(2, 6, 0));
  spline->SetLoop(true);
  EXPECT_EQ(spline->GetControlPoint(6), spline->GetControlPoint(0));
  spline->SetLoop(false);
  spline->RemoveCurve(0);
  // The second call removes the last curve, after which there is no point to return.
  spline->RemoveCurve(0);
  EXPECT_THROW(spline->GetPoint(0), std::out_of_range);
}

TEST(SplineTraveller, SupportsAllTravelModes) {
  // Lets the frames of half a second below count in full.
  Clock::maxDelta = 1;
  struct Case {
    SplineTravelMode mode;
    std::vector<float> progress;
  };
  // Each frame covers .5 of 2 seconds, a progress of .25. Once stays at 1, Loop shows 0 where it
  // would reach 1, and PingPong reaches 1 and turns back, then turns again at 0.
  for (const Case& c :
      {Case{SplineTravelMode::Once, {.25f, .5f, .75f, 1, 1}}, Case{SplineTravelMode::Loop, {.25f, .5f, .75f, 0, .25f}},
          Case{SplineTravelMode::PingPong, {.25f, .5f, .75f, 1, .75f, .5f, .25f, 0, .25f}}}) {
    auto traveller = SceneObject::Create("rock")->Add<SplineTraveller>();
    traveller->SetSpline(SceneObject::Create("spline")->Add<BezierSpline>());
    traveller->SetDuration(2);
    traveller->SetTravelMode(c.mode);
    for (float progress : c.progress) {
      RunFrame(.5);
      EXPECT_EQ(traveller->Progress(), progress);
      // A new spline runs straight from x = 0 to 3 at an even pace, so x is three times the
      // progress.
      EXPECT_NEAR(traveller->object->Transform()->Position().x, progress * 3, 1e-5f);
    }
    traveller->SetTime(5);
    // A time beyond the duration is cut to its end.
    EXPECT_EQ(traveller->Time(), 2);
    traveller->object->SetActive(false);
    traveller->object->SetActive(true);
    EXPECT_EQ(traveller->Time(), 0) << "it starts from the beginning";
  }
}
