# Fetches the packages that this folder's package-lock.json pins into its node_modules, and names in `installed` the file
# that a command which uses them depends on.
function(node_packages installed)
    set(file ${CMAKE_CURRENT_SOURCE_DIR}/node_modules/.package-lock.json)
    add_custom_command(OUTPUT ${file} DEPENDS package.json package-lock.json
        COMMAND npm ci --silent --ignore-scripts --no-audit --no-fund
        COMMAND ${CMAKE_COMMAND} -E touch ${file}
        WORKING_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR} COMMENT "Fetching the packages of package-lock.json" VERBATIM)
    set(${installed} ${file} PARENT_SCOPE)
endfunction()
