# Pictures of the game's places for its menus, photos/<name>.jpg. The game takes them itself after it is built, and again when
# roads or cars have changed. If it can't draw, menus show a plain sky.
file(GLOB photographed CONFIGURE_DEPENDS src/app/Photos.cpp src/content/pictures/Places.cpp src/content/tracks/*.cpp src/content/cars/*.cpp)
add_custom_command(OUTPUT photos/taken DEPENDS ${photographed} COMMENT "Taking pictures of the game's places"
  COMMAND ${CMAKE_COMMAND} -E env SDL_VIDEODRIVER=offscreen LIBGL_ALWAYS_SOFTWARE=1 VEXA_ROAD_DATA=${CMAKE_BINARY_DIR}/photos/player
          sh -c "$<TARGET_FILE:vexa-road> --headless --photos photos >photos.log 2>&1 || { cat photos.log; echo 'Menus will have no pictures of places'; }"
  COMMAND ${CMAKE_COMMAND} -E touch photos/taken VERBATIM)
add_custom_target(photos ALL DEPENDS photos/taken)
add_dependencies(photos vexa-road)
