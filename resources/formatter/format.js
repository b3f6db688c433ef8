// `format.js style` or `format.js script` lays out the code on its standard input for reading. It never runs that code.

const { readFileSync } = require('node:fs');

const format =
  process.argv[2] === 'style'
    ? require('./node_modules/js-beautify/js/lib/beautify-css.js').css_beautify
    : require('./node_modules/js-beautify/js/lib/beautify.js').js_beautify;

process.stdout.write(format(readFileSync(0, 'utf8'), { indent_size: 2, wrap_line_length: 100 }));
