import type { CodeTemplate, CodeTemplateContext } from './CodeTemplateContext';
import { goProgram, requestFields, returnedItems } from './goRequest';
import type { Lines } from './joinLines';

/** With the AWS SDK for Go v2. */
export const goV2: CodeTemplate = context =>
  goProgram(context, {
    imports: imports(context),
    fetchFunction: fetchFunction(context),
    firstArgument: 'context.TODO(), ',
  });

function imports({ types, example, errorHandling, expressionAttributeValues }: CodeTemplateContext): Lines {
  // An unused import stops a Go build, so the conditions here mirror those of the generated code.
  // Types need `fmt` for fmt.Errorf and the example needs it for fmt.Println, while error handling
  // uses errors.As, log.Printf and smithy.OperationError. The `types` package is named only in the
  // map of attribute values, which is absent when there are none.
  return [
    '\t"context"',
    errorHandling && '\t"errors"',
    (types || example) && '\t"fmt"',
    errorHandling && '\t"log"',
    '',
    '\t"github.com/aws/aws-sdk-go-v2/aws"',
    '\t"github.com/aws/aws-sdk-go-v2/config"',
    types && '\t"github.com/aws/aws-sdk-go-v2/feature/dynamodb/attributevalue"',
    '\t"github.com/aws/aws-sdk-go-v2/service/dynamodb"',
    expressionAttributeValues.length > 0 && '\t"github.com/aws/aws-sdk-go-v2/service/dynamodb/types"',
    errorHandling && '\t"github.com/aws/smithy-go"',
  ];
}

/**
 * The decoder gets `json` as its tag key, since it would otherwise look only for `dynamodbav` tags
 * on the generated fields.
 */
function fetchFunction(context: CodeTemplateContext): Lines {
  const { method, methodName, region, endpoint, types, errorHandling } = context;
  return [
    `func ${method}(ctx context.Context, limit int32) (${types ? '[]SorvantaGeneratedType' : `*dynamodb.${methodName}Output`}, error) {`,
    `\tcfg, err := config.LoadDefaultConfig(ctx, config.WithRegion(${region}))`,
    '\tif err != nil {',
    '\t\treturn nil, err',
    '\t}',
    endpoint
      ? [
          '\tsvc := dynamodb.NewFromConfig(cfg, func(options *dynamodb.Options) {',
          `\t\toptions.BaseEndpoint = aws.String(${endpoint})`,
          '\t})',
        ]
      : '\tsvc := dynamodb.NewFromConfig(cfg)',
    `\toutput, err := svc.${methodName}(ctx, &dynamodb.${methodName}Input{`,
    requestFields(context, {
      nameType: 'string',
      // Here the map is map[string]string, so the literal stands as it is, without a pointer
      // around it.
      name: literal => literal,
      valueType: 'types.AttributeValue',
      limit: 'aws.Int32(limit)',
    }),
    '\t})',
    '\tif err != nil {',
    errorHandling && [
      '\t\tvar operationError *smithy.OperationError',
      '\t\tif errors.As(err, &operationError) {',
      '\t\t\tlog.Printf("failed to call service: %s, operation: %s, error: %v", operationError.Service(), operationError.Operation(), operationError.Unwrap())',
      '\t\t}',
    ],
    '\t\treturn nil, err',
    '\t}',
    returnedItems(context, [
      '\terr = attributevalue.UnmarshalListOfMapsWithOptions(output.Items, &items, func(options *attributevalue.DecoderOptions) {',
      '\t\toptions.TagKey = "json"',
      '\t})',
      '\tif err != nil {',
    ]),
    '}',
  ];
}
