# Fetches the packages that the folder's package-lock.json pins into its node_modules, and names in `installed` the file
# that a command which uses them depends on.
function(node_packages folder installed)
    file(REAL_PATH ${folder} folder)
    set(file ${folder}/node_modules/.package-lock.json)
    add_custom_command(OUTPUT ${file} DEPENDS ${folder}/package.json ${folder}/package-lock.json
        COMMAND npm ci --silent --ignore-scripts --no-audit --no-fund
        COMMAND ${CMAKE_COMMAND} -E touch ${file}
        WORKING_DIRECTORY ${folder} COMMENT "Fetching the packages of ${folder}" VERBATIM)
    set(${installed} ${file} PARENT_SCOPE)
endfunction()
