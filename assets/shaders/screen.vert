// One triangle over the whole picture.
out vec2 screen;                        // -1 to 1
void main() {
  screen = vec2(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1);
  gl_Position = vec4(screen, 1.0, 1.0);
}
