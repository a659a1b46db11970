#pragma once
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

namespace engine {

class Mesh;
enum class TextureKind : int;  // defined in Texture.h

// Owns an OpenGL object, which is identified by its name, a number. Destroying it needs no current context: DeleteReleased deletes
// the OpenGL object later. Only for the renderer and the interface's painter.
class GlObject {
 public:
  enum Kind : uint8_t { Buffer, VertexArray, Texture, Framebuffer, Renderbuffer, Program };
  GlObject() = default;
  explicit GlObject(Kind kind);  // creates an object
  // takes ownership of an existing OpenGL object
  GlObject(Kind kind, unsigned name) : name(name), kind(kind), context(currentContext) {}
  GlObject(GlObject&& o) noexcept : name(std::exchange(o.name, 0)), kind(o.kind), context(o.context) {}
  GlObject& operator=(GlObject&& o) noexcept {
    std::swap(name, o.name);
    std::swap(kind, o.kind);
    std::swap(context, o.context);
    return *this;
  }
  ~GlObject();
  operator unsigned() const { return context == currentContext ? name : 0; }  // 0 once its context is lost

  static void DeleteReleased();  // called once per frame
  static void ForgetContext();   // invalidates the names of a lost context

 private:
  static inline int currentContext = 0;
  unsigned name = 0;
  Kind kind = Buffer;
  int context = 0;
};

// What each texture unit is for. ShaderProgram::AssignReservedUnits has the names under which shaders read those before
// FirstOfMaterial.
enum class TextureUnit : unsigned {
  ShadowMap,
  Depths,            // distances of solid objects from the camera
  Picture,           // what a pass over the whole picture reads
  Halo,              // glow around bright areas
  Paints,            // unlit colours of solid objects
  FirstOfMaterial,   // first of the units for the textures of materials
  Preparation = 15,  // used while textures are created and uploaded, so that the other units keep theirs
};
void SelectUnit(TextureUnit unit);                     // glActiveTexture
void BindTexture(TextureUnit unit, unsigned texture);  // for two-dimensional textures
unsigned TargetOf(TextureKind kind);                   // GL_TEXTURE_2D and so on
void SetCapability(unsigned capability, bool on);      // glEnable or glDisable

// A texture's copy on the graphics card
struct GpuTexture {
  GlObject texture;
  GlObject framebuffer;
  uint32_t uploadedVersion = 0;  // Texture::version of the uploaded pixels
  int halvings = 0;              // how often the drawn width and height are halved; 0: full size
  bool hasMipmaps = false;       // without them its size can't be halved
  int64_t lastUsedFrame = 0;     // frame in which it was last drawn
  uint64_t pictureId = 0;        // see Texture::PictureId

  void SetNewPictureId() { pictureId = ++lastPictureId; }

 private:
  static inline uint64_t lastPictureId = 0;
};

// A mesh's copy on the graphics card. Triangles are sorted by surface, since each kind of surface has its own shader variant.
struct GpuMesh {
  struct Range {
    int part;     // index of the material
    int surface;  // its Surface, as a number
    int first;    // position in the buffer of vertex indices
    int count;    // number of vertex indices
  };
  GlObject vertexArray;
  GlObject vertexBuffer;
  GlObject indexBuffer;
  std::vector<Range> ranges;
  int indexCount = 0;
  uint32_t uploadedVersion = 0;  // Mesh::version of the uploaded triangles
  bool isOnlyCopy = false;       // the vertices in memory aren't needed any more
};
GpuMesh& Upload(Mesh& mesh);     // uploads the mesh if it has changed
bool IsEmpty(const Mesh& mesh);  // true if it has no triangles, neither in memory nor on the card
void FreeVertices(Mesh& mesh);   // frees the vertices in memory; for meshes that are on the card, or if nothing is drawn

// Vertices that are rebuilt for each picture, and consist of floats.
class VertexStream {
 public:
  enum Rate : uint8_t { PerVertex, PerInstance };  // what one element of the stream describes
  // attributeSizes: number of floats in each, by location
  explicit VertexStream(std::initializer_list<int> attributeSizes, Rate rate = PerVertex)
      : attributeSizes(attributeSizes), rate(rate) {}
  template <class V> void Send(const std::vector<V>& vertices) { Send(vertices.data(), vertices.size() * sizeof(V), sizeof(V)); }

 private:
  void Send(const void* vertices, size_t bytes, size_t stride);  // uploads and binds them
  const std::vector<int> attributeSizes;
  const Rate rate;
  GlObject vertexArray;
  GlObject buffer;
};

}  // namespace engine
