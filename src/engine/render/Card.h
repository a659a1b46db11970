#pragma once
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

namespace engine {

class Mesh;

// A name of something on the graphics card. It may be let go of at any time: SweepCard deletes what is left when the
// context is current. Only source files of the drawing layer include this.
class CardName {
 public:
  enum Kind : uint8_t { Buffer, Vertices, Texture, Frame, Store, Program };
  CardName() = default;
  explicit CardName(Kind kind);  // a new one
  CardName(Kind kind, unsigned name) : name(name), kind(kind), context(current) {}
  CardName(CardName&& o) noexcept : name(std::exchange(o.name, 0)), kind(o.kind), context(o.context) {}
  CardName& operator=(CardName&& o) noexcept {
    std::swap(name, o.name);
    std::swap(kind, o.kind);
    std::swap(context, o.context);
    return *this;
  }
  ~CardName();
  operator unsigned() const { return context == current ? name : 0; }

  static void Sweep();
  static void ContextGone();  // its names mean nothing any more

 private:
  static inline int current = 0;
  unsigned name = 0;
  Kind kind = Buffer;
  int context = 0;
};

struct TextureOnCard {
  CardName texture, frame;
  uint32_t version = 0;         // of the pixels
  int limit = 0;                // how often its sides are halved
  bool hasSmallCopies = false;  // or its sides can't be halved
  int64_t usedIn = 0;           // the frame in which it was last drawn
  uint64_t look = 0;            // another number with each change of the picture
};

// Triangles are sorted by what their faces are made of, since shaders are compiled for each kind of surface apart.
struct MeshOnCard {
  struct Range {
    int part, surface, first, count;  // of a material; triangles' corners
  };
  CardName vertices, buffers[2];
  std::vector<Range> ranges;
  int corners = 0;  // of all
  uint32_t version = 0;
  bool isOnlyCopy = false;  // nobody else needs it
};
MeshOnCard& OnCard(Mesh& mesh);  // brought up to date
bool IsEmpty(const Mesh& mesh);  // neither here nor there
void GiveBack(Mesh& mesh);       // its vertices: the card has them, or nobody draws

// Vertices that are made anew for each picture, all of floats.
class VertexStream {
 public:
  // fields: how many floats each has, in the order of their locations
  explicit VertexStream(std::initializer_list<int> fields, bool isForInstances = false)
      : fields(fields), isForInstances(isForInstances) {}
  template <class V> void Send(const std::vector<V>& vertices) { Send(vertices.data(), vertices.size() * sizeof(V), sizeof(V)); }

 private:
  void Send(const void* vertices, size_t bytes, size_t stride);  // and binds them
  const std::vector<int> fields;
  const bool isForInstances;
  CardName array, buffer;
};

}  // namespace engine
