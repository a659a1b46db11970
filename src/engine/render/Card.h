#pragma once
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

namespace engine {

class Mesh;

// The name of an OpenGL object. It can be destroyed at any time: Sweep deletes the object once the context is current. Only
// source files that draw include this.
class CardName {
 public:
  enum Kind : uint8_t { Buffer, Vertices, Texture, Frame, Store, Program };
  CardName() = default;
  explicit CardName(Kind kind);  // creates an object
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
  static void ContextGone();  // invalidates the names of a lost context

 private:
  static inline int current = 0;
  unsigned name = 0;
  Kind kind = Buffer;
  int context = 0;
};

struct TextureOnCard {
  CardName texture, frame;
  uint32_t version = 0;         // of the uploaded pixels
  int limit = 0;                // how often its width and height are halved
  bool hasSmallCopies = false;  // has mipmaps; without them its size can't be halved
  int64_t usedIn = 0;           // frame in which it was last drawn
  uint64_t look = 0;            // a new number after each change of the picture
};

// Triangles are sorted by surface, since each kind of surface has its own shader variant.
struct MeshOnCard {
  struct Range {
    int part, surface, first, count;  // part: index of the material; first, count: vertex indices
  };
  CardName vertices, buffers[2];
  std::vector<Range> ranges;
  int corners = 0;  // total number of vertex indices
  uint32_t version = 0;
  bool isOnlyCopy = false;  // the vertices in memory aren't needed any more
};
MeshOnCard& OnCard(Mesh& mesh);  // uploads the mesh if it has changed
bool IsEmpty(const Mesh& mesh);  // true if it has no triangles, neither in memory nor on the card
void FreeVertices(Mesh& mesh);   // frees the vertices in memory; for meshes that are on the card, or if nothing is drawn

// Vertices that are rebuilt for each picture, and consist of floats.
class VertexStream {
 public:
  // fields: number of floats in each attribute, by location
  explicit VertexStream(std::initializer_list<int> fields, bool isForInstances = false)
      : fields(fields), isForInstances(isForInstances) {}
  template <class V> void Send(const std::vector<V>& vertices) { Send(vertices.data(), vertices.size() * sizeof(V), sizeof(V)); }

 private:
  void Send(const void* vertices, size_t bytes, size_t stride);  // uploads and binds them
  const std::vector<int> fields;
  const bool isForInstances;
  CardName array, buffer;
};

}  // namespace engine
