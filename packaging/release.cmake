# What tools/release changes in the settings of cpack.
set(CPACK_PACKAGE_VERSION ${RELEASE_VERSION})
set(CPACK_INSTALLED_DIRECTORIES ${RELEASE_FILES} usr)
string(APPEND CPACK_DEBIAN_PACKAGE_DEPENDS ", pkexec")
