#pragma once
// OpenGL ES 3, on phones and desktops alike. Without a context (a test, a headless run) every call does nothing.
#include <GLES3/gl3.h>
