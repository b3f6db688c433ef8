// What the address sanitizer finds in libraries that aren't ours, and for which it would fail the program.
#ifdef __SANITIZE_ADDRESS__

// The web engine deletes some objects through a base class of another size.
extern "C" const char *__asan_default_options()
{
    return "new_delete_type_mismatch=0";
}

// Qt's software renderer never frees the textures of pictures that are still shown when their window ends. The web
// engine leaves much to the end of the process, also what it has from fontconfig. When two threads connect to the X
// server at once, libXau forgets the name of a file. Qt 6.8 forgets a surface when it finds no OpenGL, and GLib 2.84 a
// little of each question of the keyring.
extern "C" const char *__lsan_default_suppressions()
{
    return "leak:QSGTexture::QSGTexture\nleak:libQt6WebEngine\nleak:libfontconfig\nleak:XauFileName\n"
           "leak:QRhiGles2InitParams::newFallbackSurface\nleak:_secret_prompt_instance\n";
}

extern "C" const char *__lsan_default_options()
{
    return "print_suppressions=0";
}

#endif
