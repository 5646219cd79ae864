// Values of formulas such as =SUM(B2:B9)*1.19. See FormulaReader for what they may hold.
'use strict';

const has = (object, key) => Object.prototype.hasOwnProperty.call(object, key);

const columnName = index => (index < 26 ? '' : columnName(Math.floor(index / 26) - 1))
  + String.fromCharCode(65 + index % 26);

const placeOf = name => {
  const [, letters, row] = /^([A-Z]{1,3})(\d{1,6})$/.exec(name);
  return {column: [...letters].reduce((index, letter) => index * 26 + letter.charCodeAt(0) - 64, 0) - 1, row: row - 1};
};

// A formula copied from one cell to another: =G2/$B$1 is =G3/$B$1 one row below.
const movedFormula = (text, from, to) => {
  const [start, end] = [placeOf(from), placeOf(to)];
  return !text.startsWith('=') ? text : text.replace(/"[^"]*"|(\$?)([A-Z]{1,3})(\$?)(\d{1,6})/gi,
    (all, columnStays, letters, rowStays, digits) => {
      if (!letters)
        return all;
      const place = placeOf(letters.toUpperCase() + digits);
      const column = place.column + (columnStays ? 0 : end.column - start.column);
      const row = place.row + (rowStays ? 0 : end.row - start.row);
      return column < 0 || row < 0 ? '#REF!' : columnStays + columnName(column) + rowStays + (row + 1);
    });
};

class FormulaError extends Error {}

// What a user has typed: "1,5" is 1.5, and "1,500" is 1500.
const readNumber = text => {
  const isGrouped = /^\s*-?[1-9]\d{0,2}(,\d{3})+(\.\d+)?\s*$/.test(text);
  return text.trim() ? Number(isGrouped ? text.replace(/,/g, '') : text.replace(/^([^,.]*),(\d+\s*)$/, '$1.$2')) : NaN;
};

const toNumber = value => {
  const number = Number(value);
  if (Number.isNaN(number))
    throw new FormulaError('#VALUE!');
  return number;
};

// Without what is left over from binary fractions: 0.1+0.2 is 0.3.
const toText = value => String(
  typeof value === 'number' && !Number.isInteger(value) ? Number(value.toPrecision(15)) : value);

const numbersIn = values => values.flat().filter(value => typeof value === 'number');

const formulaFunctions = {
  SUM: (...values) => numbersIn(values).reduce((sum, value) => sum + value, 0),
  COUNT: (...values) => numbersIn(values).length,
  MIN: (...values) => (numbersIn(values).length ? Math.min(...numbersIn(values)) : 0),
  MAX: (...values) => (numbersIn(values).length ? Math.max(...numbersIn(values)) : 0),
  AVERAGE: (...values) => divide(formulaFunctions.SUM(...values), numbersIn(values).length),
  ROUND: (value, digits = 0) => Math.round(toNumber(value) * 10 ** digits) / 10 ** digits,
};

const divide = (value, divisor) => {
  if (toNumber(divisor) === 0)
    throw new FormulaError('#DIV/0!');
  return toNumber(value) / divisor;
};

const isEqual = (a, b) => a === b || (a === '' && b === 0) || (a === 0 && b === ''); // an empty cell is 0, too

const operators = [ // the loosest first
  {'=': isEqual, '<>': (a, b) => !isEqual(a, b), '<=': (a, b) => a <= b, '>=': (a, b) => a >= b,
    '<': (a, b) => a < b, '>': (a, b) => a > b},
  {'&': (a, b) => toText(a) + toText(b)},
  {'+': (a, b) => toNumber(a) + toNumber(b), '-': (a, b) => toNumber(a) - toNumber(b)},
  {'*': (a, b) => toNumber(a) * toNumber(b), '/': divide},
  {'^': (a, b) => toNumber(a) ** toNumber(b)},
];

// Numbers, "texts", cells, ranges, the functions and operators above, IF, brackets. What is read are functions that give
// the value: IF works out only what it needs.
class FormulaReader {
  // valueOf(name) gives the value of a cell: a number or a text.
  constructor(text, valueOf) {
    this.tokens = text.match(/"[^"]*"|#REF!|\d+(\.\d+)?|\$?[A-Za-z]+\$?\d*|<>|<=|>=|\S/g) || [];
    this.valueOf = valueOf;
  }

  value() {
    const value = this.operation(0);
    if (this.tokens.length)
      throw new FormulaError('#ERROR!');
    const result = value();
    if (Array.isArray(result)) // the cells of a range
      throw new FormulaError('#VALUE!');
    return result;
  }

  take(token) {
    if (token === ')' && !this.tokens.length)
      return; // the last ones may be left out
    if (this.tokens[0] !== token)
      throw new FormulaError('#ERROR!');
    this.tokens.shift();
  }

  operation(level) {
    if (level === operators.length)
      return this.operand();
    let value = this.operation(level + 1);
    while (has(operators[level], this.tokens[0])) {
      const operator = operators[level][this.tokens.shift()];
      const [left, right] = [value, this.operation(level + 1)];
      value = () => operator(left(), right());
    }
    return value;
  }

  operand() {
    const token = this.tokens.shift();
    if (token === undefined)
      throw new FormulaError('#ERROR!');
    if (token === '#REF!')
      throw new FormulaError(token);
    if (token === '-') {
      const value = this.operand();
      return () => -toNumber(value());
    }
    if (token === '(') {
      const value = this.operation(0);
      this.take(')');
      return value;
    }
    if (/^\d/.test(token))
      return () => Number(token);
    if (/^".*"$/.test(token))
      return () => token.slice(1, -1);

    const name = token.replace(/\$/g, '').toUpperCase();
    if (name === 'IF') {
      const [condition, yes = () => true, no = () => false] = this.parameters();
      return () => (condition() ? yes() : no());
    }
    if (has(formulaFunctions, name)) {
      const parameters = this.parameters();
      return () => formulaFunctions[name](...parameters.map(value => value()));
    }
    if (!/^[A-Z]{1,3}\d{1,6}$/.test(name))
      throw new FormulaError('#NAME?');
    if (this.tokens[0] !== ':')
      return () => this.valueOf(name);
    this.tokens.shift();
    return this.range(name, (this.tokens.shift() || '').replace(/\$/g, '').toUpperCase());
  }

  parameters() {
    const values = [];
    this.take('(');
    while (this.tokens.length && this.tokens[0] !== ')') {
      if (values.length)
        this.take(this.tokens[0] === ';' ? ';' : ','); // where 1,5 is a number
      values.push(this.operation(0));
    }
    this.take(')');
    return values;
  }

  range(first, last) {
    if (!/^[A-Z]{1,3}\d{1,6}$/.test(last))
      throw new FormulaError('#ERROR!');
    const [one, other] = [placeOf(first), placeOf(last)];
    const [top, bottom] = [Math.min(one.row, other.row), Math.max(one.row, other.row)];
    const [left, right] = [Math.min(one.column, other.column), Math.max(one.column, other.column)];
    if ((bottom - top + 1) * (right - left + 1) > 10000)
      throw new FormulaError('#REF!');
    const names = [];
    for (let row = top; row <= bottom; ++row) {
      for (let column = left; column <= right; ++column)
        names.push(columnName(column) + (row + 1));
    }
    return () => names.map(this.valueOf);
  }
}
