#pragma once
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

namespace engine {

enum class TextureKind : int;  // defined in Texture.h

// Owns an OpenGL object, which is identified by its name, a number. Destroying it needs no current context: DeleteReleased deletes
// the OpenGL object later. Only for the renderer and the interface's painter.
class GlObject {
 public:
  enum Kind : uint8_t { Buffer, VertexArray, Texture, Framebuffer, Renderbuffer, Program };
  GlObject() = default;          // owns nothing
  explicit GlObject(Kind kind);  // creates an object

  GlObject(GlObject&& o) noexcept : name(std::exchange(o.name, 0)), kind(o.kind), context(o.context) {}
  GlObject& operator=(GlObject&& o) noexcept {
    std::swap(name, o.name);
    std::swap(kind, o.kind);
    std::swap(context, o.context);
    return *this;
  }
  ~GlObject();
  operator unsigned() const { return context == currentContext ? name : 0; }  // 0 once its context is lost

  static void DeleteReleased();  // called once per frame, with the context current
  static void ForgetContext();   // called before the context is closed: all existing objects convert to 0 from then on

 private:
  static inline int currentContext = 0;
  unsigned name = 0;
  Kind kind = Buffer;
  int context = 0;
};

// What each texture unit is for. ShaderProgram::AssignReservedUnits lists the names that shaders use for the units before
// FirstOfMaterial.
enum class TextureUnit : unsigned {
  ShadowMap,
  Depths,            // distances of solid objects from the camera
  Picture,           // what a pass over the whole picture reads
  Halo,              // glow around bright areas
  Albedo,            // unlit colours of solid objects
  FirstOfMaterial,   // first of the units for the textures of materials
  Preparation = 15,  // used while textures are created and uploaded, so that the other units keep theirs
};

void SelectUnit(TextureUnit unit);                     // glActiveTexture
void BindTexture(TextureUnit unit, unsigned texture);  // for two-dimensional textures
unsigned TargetOf(TextureKind kind);                   // GL_TEXTURE_2D and so on
void SetCapability(unsigned capability, bool on);      // glEnable or glDisable

// A texture's copy on the graphics card.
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

// Vertices that are rebuilt for each picture, and consist of floats.
class VertexStream {
 public:
  enum Rate : uint8_t { PerVertex, PerInstance };  // what one element of the stream describes
  // attributeSizes: number of floats in each attribute of a vertex, in the order of the shader's locations
  explicit VertexStream(std::initializer_list<int> attributeSizes, Rate rate = PerVertex)
      : attributeSizes(attributeSizes), rate(rate) {}
  // Uploads the vertices and binds them, so that they can be drawn. They have to consist of the attributes, without gaps.
  template <class V> void Send(const std::vector<V>& vertices) { Send(vertices.data(), vertices.size() * sizeof(V), sizeof(V)); }

 private:
  void Send(const void* vertices, size_t bytes, size_t vertexSize);
  void CreateBuffer(size_t vertexSize);

  const std::vector<int> attributeSizes;
  const Rate rate;
  GlObject vertexArray;
  GlObject buffer;
};

}  // namespace engine
