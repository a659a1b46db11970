/*
 * A component declares its members by name, and the declaration then sets fields and calls
 * operations from text. The fixture declares a Door once; its helpers look up an entry by name and
 * apply it to that same door, so the tests check the door's own members. The ReadField tests read
 * single values without a declaration.
 */
#include "engine/core/Declaration.h"
#include "tests/World.h"
using namespace engine;

namespace {

class Door : public Component {
 public:
  Ref<SceneObject> hinge;
  float speed = 90;
  int opened = 0;
  void Open(int by) { opened += by; }
  void Close() { opened = 0; }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(hinge);
    FIELD(speed);
    CALL(Open);
    CALL(Close);
  }
};

struct DeclarationTest : testing::Test {
  DeclarationTest() { door->Declare(declaration); }
  // The name has to be a declared one. The car is passed as the owner, below which references are
  // searched.
  bool Read(const char* field, const char* text) {
    const auto entry = std::ranges::find(declaration.fields, field, &Declaration::Entry::name);
    return entry->type->read(entry->field, text, *car);
  }
  bool Call(const char* operation, const char* argument) {
    const auto entry = std::ranges::find(declaration.operations, operation, &Declaration::Operation::name);
    return entry->call(door.Get(), argument);
  }
  Ref<SceneObject> car = SceneObject::Create("car");
  Ref<Door> door = car->Add<Door>();
  Declaration declaration;
};

}  // namespace

TEST_F(DeclarationTest, AReferenceIsReadAsTheNameOfADescendant) {
  // The hinge is a grandchild of the car, so the search has to go deeper than its children.
  auto hinge = SceneObject::Create("hinge", SceneObject::Create("body", car));
  EXPECT_TRUE(declaration.fields[0].type->isReference);
  EXPECT_TRUE(Read("hinge", "hinge"));
  EXPECT_EQ(door->hinge, hinge);
  EXPECT_FALSE(Read("hinge", "handle"));
}

TEST_F(DeclarationTest, ANumberHasToBeTheWholeText) {
  EXPECT_TRUE(Read("speed", "2.5"));
  EXPECT_EQ(door->speed, 2.5f);
  // "2,5" begins with a valid number, but the rest must not be ignored.
  for (const char* invalid : {"fast", "2,5", ""}) EXPECT_FALSE(Read("speed", invalid)) << invalid;
}

TEST_F(DeclarationTest, OperationsAreCalledWithAnArgumentOfTheirType) {
  EXPECT_TRUE(Call("Open", "4"));
  EXPECT_EQ(door->opened, 4);
  // If the argument can't be read, the function isn't called at all.
  EXPECT_FALSE(Call("Open", "x"));
  EXPECT_EQ(door->opened, 4);
  EXPECT_TRUE(Call("Close", ""));
  EXPECT_EQ(door->opened, 0);
}

// ---- reading single values

// Vectors and rotations accept a single number, too.
TEST(ReadField, AcceptsOneNumberForAllAxes) {
  auto owner = SceneObject::Create("owner");
  Vector3 scale(0);
  Quaternion rotation(1, 0, 0, 0);
  EXPECT_TRUE(ReadField(scale, "2", *owner));
  EXPECT_EQ(scale, Vector3(2));
  EXPECT_TRUE(ReadField(scale, "1, 2, 3", *owner));
  EXPECT_EQ(scale, Vector3(1, 2, 3));
  // Two numbers are neither one for all axes nor one for each.
  EXPECT_FALSE(ReadField(scale, "1, 2", *owner));
  EXPECT_EQ(scale, Vector3(1, 2, 3)) << "the failed read has changed it";
  // A single number is an angle about the z axis.
  EXPECT_TRUE(ReadField(rotation, "90", *owner));
  EXPECT_EQ(rotation, Euler(0, 0, 90));
  EXPECT_TRUE(ReadField(rotation, "10, 20, 30", *owner));
  EXPECT_EQ(rotation, Euler(10, 20, 30));
}

TEST(ReadField, InvalidTextsChangeNothing) {
  auto owner = SceneObject::Create("owner");
  Vector2 size(1, 2);
  // The 3 is readable, but must not be stored before the second number is, too.
  EXPECT_FALSE(ReadField(size, "3, x", *owner));
  EXPECT_EQ(size, Vector2(1, 2));
  Vector4 border(1, 2, 3, 4);
  EXPECT_FALSE(ReadField(border, "5, 6, 7", *owner));
  EXPECT_EQ(border, Vector4(1, 2, 3, 4));
}
