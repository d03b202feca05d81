#include "engine/graphics/DriverPause.h"

#include <epoxy/gl.h>

namespace engine {

static void** const pausedCalls[] = {
#define CALL(name) reinterpret_cast<void**>(&epoxy_##name)
    CALL(glActiveTexture),
    CALL(glBindBuffer),
    CALL(glBindBufferBase),
    CALL(glBindFramebuffer),
    CALL(glBindTexture),
    CALL(glBindVertexArray),
    CALL(glBlendFunc),
    CALL(glBlendFuncSeparate),
    CALL(glBlitFramebuffer),
    CALL(glBufferData),
    CALL(glBufferSubData),
    CALL(glClear),
    CALL(glClearColor),
    CALL(glDepthFunc),
    CALL(glDepthMask),
    CALL(glDisable),
    CALL(glDrawArrays),
    CALL(glDrawArraysInstanced),
    CALL(glDrawElements),
    CALL(glDrawElementsInstanced),
    CALL(glDrawElementsInstancedBaseInstance),
    CALL(glEnable),
    CALL(glFinish),
    CALL(glFlush),
    CALL(glFrontFace),
    CALL(glPixelStorei),
    CALL(glPolygonOffset),
    CALL(glScissor),
    CALL(glStencilFunc),
    CALL(glStencilMask),
    CALL(glStencilOp),
    CALL(glTexSubImage2D),
    CALL(glUniform1f),
    CALL(glUniform1i),
    CALL(glUniform2f),
    CALL(glUniform3f),
    CALL(glUniform4f),
    CALL(glUniformMatrix4fv),
    CALL(glUseProgram),
    CALL(glVertexAttribPointer),
    CALL(glViewport),
#undef CALL
};

// None of the calls above gives anything back.
static void DoNothing() {}

DriverPause::DriverPause() {
    for (void** call : pausedCalls) {
        _calls.push_back(*call);
        *call = reinterpret_cast<void*>(&DoNothing);
    }
}

DriverPause::~DriverPause() {
    for (std::size_t i = 0; i < _calls.size(); ++i) *pausedCalls[i] = _calls[i];
}

}  // namespace engine
