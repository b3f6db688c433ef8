import Brindlark.Ui

/// What `Box` is where Qt draws without OpenGL.
PaintedBox {}
