import QtQuick

/// A Rectangle that also looks right without OpenGL, where it is a `SoftwareBox`.
Rectangle {}
